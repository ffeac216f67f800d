import { workspaceTrustStore } from "@main/trust/workspace-trust";
import type { RunOptions, RunResult } from "@main/util/run-program";
import { type Translate, t } from "@shared/i18n/translate";
import { stripAnsi } from "@shared/util/strip-ansi";
import { inspectionEnv, unattendedEnv, untrustedEnv } from "./git-env";
import { startGit } from "./start-git";

/** Path arguments are names, never patterns: notes[1].txt is that one file. */
export const LITERAL_PATHSPECS = "--literal-pathspecs";

/** These ask about refs and settings only. Any other command may pass a file through a filter. */
const COMMANDS_WITHOUT_FILES = new Set([
  "branch",
  "check-ref-format",
  "config",
  "for-each-ref",
  "log",
  "rev-list",
  "rev-parse",
  "symbolic-ref",
]);
/** These would start git in each submodule, under that one's own configuration. */
const COMMANDS_ENTERING_SUBMODULES = new Set(["status", "diff"]);

const UNLIMITED = Number.POSITIVE_INFINITY;
const FATAL_EXIT_CODE = 128;
/** Not where git names a path: a checkout whose repository was moved holds work that nobody would see any more. */
export const MISSING_REPOSITORY_PATTERN =
  /not a git repository(?!: )|must be run in a work tree|cannot use bare repository/i;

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

export interface InspectionOptions
  extends Pick<RunOptions, "input" | "timeoutMs" | "maxBuffer" | "encoding"> {
  /** The folder whose trust counts, when git runs above it, at the top of its repository. */
  workspace?: string;
  /** In place of the repository's own index. */
  indexFile?: string;
}

/** Runs a command that the user didn't ask for. In an untrusted folder it starts no program which that folder names. */
export async function startInspection(
  args: readonly string[],
  cwd: string,
  { workspace = cwd, indexFile, ...limits }: InspectionOptions,
): Promise<RunResult> {
  const isTrusted = workspaceTrustStore.isTrusted(workspace);
  const at = args.findIndex((arg, index) => !arg.startsWith("-") && args[index - 1] !== "-c");
  const command = args[at] ?? "";
  const env = isTrusted ? inspectionEnv() : await untrustedEnv(cwd, !COMMANDS_WITHOUT_FILES.has(command));
  if (indexFile) env.GIT_INDEX_FILE = indexFile;
  const staysOutside = !isTrusted && COMMANDS_ENTERING_SUBMODULES.has(command);
  const safeArgs = staysOutside ? args.toSpliced(at + 1, 0, "--ignore-submodules=dirty") : args;
  return startGit(safeArgs, { ...limits, cwd, env });
}

function outputOf(args: readonly string[], { exitCode, stdout, stderr }: RunResult) {
  if (exitCode !== 0) throw new GitCommandError(args, exitCode, stdout, stderr);
  return { stdout, stderr };
}

/** No time limit, but a hook or a push that hangs ends with the application. `env` is the whole environment. */
export async function runGit(
  args: readonly string[],
  cwd: string,
  { env, input }: Pick<RunOptions, "env" | "input"> = {},
) {
  const options = { cwd, env: unattendedEnv(env), input, maxBuffer: UNLIMITED };
  return outputOf(args, await startGit(args, options));
}

/**
 * For a command that runs hooks. What they print can come on either stream, and stands first in the failure: behind a
 * whole command line, with its message, nobody would find it.
 */
export async function runWithHooks(...[args, cwd, options]: Parameters<typeof runGit>) {
  try {
    return await runGit(args, cwd, options);
  } catch (error) {
    if (error instanceof GitCommandError) {
      const words = [error.stdout, error.stderr].map((text) => stripAnsi(text).trim()).filter(Boolean);
      const command = `git ${args.find((arg) => !arg.startsWith("-"))}`;
      error.message = [...words, describeCommandFailure(command, "")].join("\n");
    }
    throw error;
  }
}

/** The output of a command that changes nothing. */
export async function readGit(
  args: readonly string[],
  cwd: string,
  options?: InspectionOptions,
): Promise<string> {
  return outputOf(args, await startInspection(args, cwd, { maxBuffer: UNLIMITED, ...options })).stdout;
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

/** For `inputFields`, since a command line holds a few thousand paths at most, and on Windows some hundred. */
export const PATHS_FROM_INPUT = ["--pathspec-from-file=-", "--pathspec-file-nul"];

export const inputFields = (paths: readonly string[]) => paths.map((path) => `${path}\0`).join("");
