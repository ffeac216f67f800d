import { runOneShot } from "@main/engine/process/run-one-shot";
import { type RunOptions, type RunResult, runProgram } from "@main/util/run-program";
import { type Translate, t } from "@shared/i18n/translate";

/** Path arguments are names, never patterns: notes[1].txt is that one file. */
export const LITERAL_PATHSPECS = "--literal-pathspecs";

const INSPECTION_SETTINGS = {
  // These two would run a program that an unreviewed repository names.
  "core.fsmonitor": "false",
  "log.showSignature": "false",
  // A diff would rewrite the index even with optional locks off.
  "diff.autoRefreshIndex": "false",
};

const UNLIMITED = Number.POSITIVE_INFINITY;
const FATAL_EXIT_CODE = 128;
export const MISSING_REPOSITORY_PATTERN = /not a git repository|must be run in a work tree/i;

/** Git ran and did not end with 0. Tell failures apart by `exitCode` and `stderr`, never by the message. */
export class GitCommandError extends Error {
  override readonly name = "GitCommandError";

  constructor(
    readonly args: readonly string[],
    readonly exitCode: number | null,
    readonly stdout: string,
    readonly stderr: string,
  ) {
    super(describeGitFailure(args, stdout, stderr));
  }
}

export function describeCommandFailure(command: string, detail: string, translate: Translate = t): string {
  return detail
    ? translate("errors.git.commandFailedWithDetail", { command, detail })
    : translate("errors.git.commandFailed", { command });
}

export function describeGitFailure(
  args: readonly string[],
  stdout: string,
  stderr: string,
  translate: Translate = t,
): string {
  return describeCommandFailure(["git", ...args].join(" "), stderr.trim() || stdout.trim(), translate);
}

export function isMissingRepositoryError(error: unknown): boolean {
  return (
    error instanceof GitCommandError &&
    error.exitCode === FATAL_EXIT_CODE &&
    MISSING_REPOSITORY_PATTERN.test(error.stderr)
  );
}

/** Git speaks English, since we read its messages, and never asks: nobody would see the question. */
export function unattendedEnv(env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  return { ...env, LANGUAGE: "en", GIT_TERMINAL_PROMPT: "0" };
}

/** The host's environment, with settings that outrank git's configuration files. */
export function envWithSettings(settings: Record<string, string>): NodeJS.ProcessEnv {
  const env = unattendedEnv();
  let count = Number(env.GIT_CONFIG_COUNT) || 0;
  for (const [key, value] of Object.entries(settings)) {
    env[`GIT_CONFIG_KEY_${count}`] = key;
    env[`GIT_CONFIG_VALUE_${count}`] = value;
    count++;
  }
  return { ...env, GIT_CONFIG_COUNT: String(count) };
}

/** For commands that only look, and run without the user asking. They leave the index lock to the agent's git. */
export function inspectionEnv(): NodeJS.ProcessEnv {
  return { ...envWithSettings(INSPECTION_SETTINGS), GIT_OPTIONAL_LOCKS: "0" };
}

/** Starts a command that changes nothing. These are many and short, and end by themselves. */
export function startInspection(args: readonly string[], options: RunOptions): Promise<RunResult> {
  return runProgram("git", args, { ...options, env: inspectionEnv(), ownSession: true });
}

function outputOf(args: readonly string[], { exitCode, stdout, stderr }: RunResult) {
  if (exitCode !== 0) throw new GitCommandError(args, exitCode, stdout, stderr);
  return { stdout, stderr };
}

/** No time limit, but a hook or a push that hangs ends with the application. `env` is the whole environment. */
export async function runGit(args: readonly string[], cwd: string, env?: NodeJS.ProcessEnv) {
  const options = { cwd, env: unattendedEnv(env), maxBuffer: UNLIMITED };
  return outputOf(args, await runOneShot({ file: "git", args: [...args] }, options));
}

/** The output of a command that changes nothing. */
export async function readGit(args: readonly string[], cwd: string): Promise<string> {
  return outputOf(args, await startInspection(args, { cwd, maxBuffer: UNLIMITED })).stdout;
}

export async function gitValue(args: readonly string[], cwd: string): Promise<string> {
  return (await readGit(args, cwd)).trim();
}

/** Null for an empty answer and for any failure. */
export async function optionalGitValue(args: readonly string[], cwd: string): Promise<string | null> {
  return (await gitValue(args, cwd).catch(() => "")) || null;
}

export const outputLines = (output: string) => output.split(/\r?\n/).filter((line) => line.trim() !== "");

export const outputFields = (output: string) => output.split("\0").filter(Boolean);
