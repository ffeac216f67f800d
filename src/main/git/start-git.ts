import { ownTurn } from "@main/util/own-turn";
import { pathExists } from "@main/util/path-exists";
import { type RunOptions, type RunResult, runProgram } from "@main/util/run-program";
import { t } from "@shared/i18n/translate";

/** Starting a process holds the host up for some milliseconds, and one poll starts a dozen. */
export async function startGit(args: readonly string[], options: RunOptions): Promise<RunResult> {
  await ownTurn();
  try {
    return await runProgram("git", args, { ...options, ownSession: true });
  } catch (error) {
    const { cwd } = options;
    // The system blames the program also when it is the folder that is gone.
    if (error instanceof Error && cwd && !(await pathExists(cwd)))
      error.message = t("errors.workspace.folderMissing", { path: cwd });
    throw error;
  }
}
