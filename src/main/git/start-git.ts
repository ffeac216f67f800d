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

const waiting: { cwd: string | undefined; start(): void }[] = [];
let folderOnView: string | undefined;

/** After quick changes of workspace, the one on view doesn't wait for all that was asked about those left. */
export function startGitFirstIn(folder: string | undefined): void {
  folderOnView = folder;
}

async function startWaiting(): Promise<void> {
  while (waiting.length > 0) {
    await ownTurn();
    const onView = waiting.findIndex(({ cwd }) => cwd === folderOnView);
    waiting.splice(Math.max(onView, 0), 1)[0]?.start();
  }
}

/** Starting a process holds the host up for some milliseconds, and one poll starts a dozen. */
function turnToStart(cwd: string | undefined): Promise<void> {
  return new Promise((start) => {
    if (waiting.push({ cwd, start }) === 1) void startWaiting();
  });
}

export async function startGit(args: readonly string[], options: RunOptions): Promise<RunResult> {
  await turnToStart(options.cwd);
  return runProgram("git", args, { ...options, ownSession: true }).catch((error) =>
    failStart(error, "Git", options.cwd),
  );
}
