// Git for the file panels: every run is bounded, and a folder without a repository is no failure.
import { appLog } from "@main/log/app-log";
import { type Translate, t, tEnglish } from "@shared/i18n/translate";
import { errorCode, errorMessage } from "@shared/util/errors";
import {
  describeCommandFailure,
  GitCommandError,
  type InspectionOptions,
  MISSING_REPOSITORY_PATTERN,
  startInspection,
} from "./run-git";

const GIT_OUTPUT_MAX_BUFFER_BYTES = 64 * 1024 * 1024;
const GIT_TIMEOUT_MS = 10_000;
/** For questions that git answers without looking at the files. */
export const QUICK = { timeoutMs: 5_000 };

const gitErrorLogged = new Set<string>();

export async function runBoundedGit(
  args: readonly string[],
  cwd: string,
  options?: InspectionOptions,
): Promise<string> {
  const run = await startInspection(args, cwd, {
    timeoutMs: GIT_TIMEOUT_MS,
    maxBuffer: GIT_OUTPUT_MAX_BUFFER_BYTES,
    ...options,
  });
  if (run.stopped === "timeout") throw new Error(t("errors.git.subprocessTimedOut", { command: "git" }));
  if (run.stopped === "overflow") throw new RangeError(`output exceeds ${GIT_OUTPUT_MAX_BUFFER_BYTES} bytes`);
  // Without the output: half a diff explains nothing, and would end up in the log.
  if (run.exitCode !== 0) throw new GitCommandError(args, run.exitCode, "", run.stderr);
  return run.stdout;
}

const complaintOf = (error: unknown) => (error instanceof GitCommandError ? error.stderr.trim() : "");

/** No git on this machine, no repository here, or a bare one. */
function isBenignGitError(error: unknown): boolean {
  return errorCode(error) === "ENOENT" || MISSING_REPOSITORY_PATTERN.test(complaintOf(error));
}

/** Outside a repository some commands complain about their options instead, so ask directly. */
function isOutsideRepository(cwd: string): Promise<boolean> {
  return runBoundedGit(["rev-parse", "--git-dir"], cwd, QUICK).then(() => false, isBenignGitError);
}

function describeGitError(operation: string, error: unknown, translate: Translate): string {
  const detail = complaintOf(error).split(/\r?\n/, 1)[0] || errorMessage(error);
  return describeCommandFailure(`git ${operation}`, detail, translate);
}

/** The page polls, so the same failure comes again and again; the log gets it once. */
function logOnce(cwd: string, operation: string, error: unknown): void {
  const line = `${describeGitError(operation, error, tEnglish)} (${cwd})`;
  if (gitErrorLogged.has(line)) return;
  gitErrorLogged.add(line);
  appLog.warn("git", line, error);
}

/** The text that `read` yields, or none outside a repository; a real failure is named after `operation`. */
export async function emptyOutsideRepository(
  cwd: string,
  operation: string,
  read: Promise<string>,
): Promise<string> {
  try {
    return await read;
  } catch (error) {
    if (isBenignGitError(error) || (await isOutsideRepository(cwd))) return "";
    logOnce(cwd, operation, error);
    throw new Error(describeGitError(operation, error, t));
  }
}
