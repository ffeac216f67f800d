import { ownTurn } from "@main/util/own-turn";
import { pathExists } from "@main/util/path-exists";
import { type RunOptions, type RunResult, runProgram } from "@main/util/run-program";
import { t } from "@shared/i18n/translate";
import { errorCode } from "@shared/util/errors";

/** Says it in plain words. The system says "spawn git ENOENT", also when it is the folder that is gone. */
export async function failStart(error: unknown, program: string, cwd = "."): Promise<never> {
  if (error instanceof Error) {
    if (!(await pathExists(cwd))) error.message = t("errors.workspace.folderMissing", { path: cwd });
    else if (errorCode(error) === "ENOENT") error.message = t("errors.git.notInstalled", { program });
  }
  throw error;
}

/** Starting a process holds the host up for some milliseconds, and one poll starts a dozen. */
export async function startGit(args: readonly string[], options: RunOptions): Promise<RunResult> {
  await ownTurn();
  return runProgram("git", args, { ...options, ownSession: true }).catch((error) =>
    failStart(error, "Git", options.cwd),
  );
}
