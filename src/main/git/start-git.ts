import { ownTurn } from "@main/util/own-turn";
import { type RunOptions, type RunResult, runProgram } from "@main/util/run-program";

/** Starting a process holds the host up for some milliseconds, and one poll starts a dozen. */
export async function startGit(args: readonly string[], options: RunOptions): Promise<RunResult> {
  await ownTurn();
  return runProgram("git", args, { ...options, ownSession: true });
}
