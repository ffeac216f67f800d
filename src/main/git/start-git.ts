import { missingFolderMessage } from "@main/util/missing-folder";
import { ownTurn } from "@main/util/own-turn";
import { type RunOptions, type RunResult, runProgram } from "@main/util/run-program";
import { t } from "@shared/i18n/translate";
import { errorCode } from "@shared/util/errors";

/** Says in plain words what the system calls "spawn git ENOENT". */
export async function failStart(error: unknown, program: string, cwd = "."): Promise<never> {
  if (error instanceof Error) {
    const missingFolder = await missingFolderMessage(cwd);
    if (missingFolder) error.message = missingFolder;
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
