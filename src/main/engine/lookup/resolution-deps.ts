/*
 * Gives the lookup code its access to the file system, the environment and other programs, bundled
 * in one object that is passed to each search. Helpers built on that object choose the path rules,
 * find the home folder and return the first path of a list that passes a test. Expected file
 * errors count as absence, and a failed probe as no output, so a search can go on to its next
 * candidate.
 */
import type { Stats } from "node:fs";
import { readdir, stat } from "node:fs/promises";
import { type PlatformPath, posix, win32 } from "node:path";
import { getHomeDir } from "@main/storage/app-data-paths";
import { resourcePath } from "@main/util/installation";
import { errorCode } from "@shared/util/errors";
import { withoutRelativeFolders } from "../process/program-folders";
import { runOneShot } from "../process/run-one-shot";
import { childProcessEnv } from "../process/windows-exe-search";

interface CaptureOptions {
  shell: boolean;
  timeoutMs: number;
  pathEnv: string;
}

/** The search reaches the machine only through these. */
export interface ResolutionDeps {
  isWindows: boolean;
  bundledQuonPath: string | null;
  env: NodeJS.ProcessEnv;
  exists(path: string): Promise<boolean>;
  isDirectory(path: string): Promise<boolean>;
  listDir(path: string): Promise<string[]>;
  /** The output of a program that succeeded and printed something, else null. */
  capture(command: string, args: string[], options: CaptureOptions): Promise<string | null>;
}

const FS_ACCESS_ERROR_CODES = ["ENOENT", "ENOTDIR", "EACCES", "EPERM", "ELOOP"];

/**
 * Only the listed codes become the fallback. Others, such as EMFILE, are thrown again, since they
 * say nothing about whether the path exists.
 */
const whenAbsent =
  <Value>(fallback: Value) =>
  (error: unknown): Value => {
    if (FS_ACCESS_ERROR_CODES.includes(errorCode(error) ?? "")) return fallback;
    throw error;
  };

const statIfPresent = (path: string): Promise<Stats | null> => stat(path).catch(whenAbsent(null));

/** A probe that can't start, fails or times out gives nothing. */
async function runCapture(file: string, args: string[], { shell, timeoutMs, pathEnv }: CaptureOptions) {
  const options = {
    // A login shell's own files may put a relative folder on the PATH, and the host may have been started in any.
    cwd: getHomeDir(),
    timeoutMs,
    env: childProcessEnv(shell, { ...process.env, PATH: withoutRelativeFolders(pathEnv) }),
  };
  const result = await runOneShot({ file, args }, { ...options, shell }).catch(() => null);
  // Output printed before a non-zero exit is dropped, and empty output counts as none.
  return result?.exitCode === 0 && result.stdout ? result.stdout : null;
}

export const RESOLUTION_DEPS: ResolutionDeps = {
  isWindows: process.platform === "win32",
  bundledQuonPath: resourcePath("agent-runtime", "quon"),
  env: process.env,
  exists: async (path) => (await statIfPresent(path)) !== null,
  isDirectory: async (path) => (await statIfPresent(path))?.isDirectory() ?? false,
  listDir: (path) => readdir(path).catch(whenAbsent([])),
  capture: runCapture,
};

export const pathsOf = ({ isWindows }: Pick<ResolutionDeps, "isWindows">): PlatformPath =>
  isWindows ? win32 : posix;

/**
 * An empty HOME is kept as it is; only an unset one falls through to USERPROFILE.
 */
export const homeOf = ({ env }: Pick<ResolutionDeps, "env">): string => env.HOME ?? env.USERPROFILE ?? "";

/**
 * Existence alone isn't enough, because a folder can bear the program's name.
 */
export async function isFile(deps: ResolutionDeps, path: string): Promise<boolean> {
  return (await deps.exists(path)) && !(await deps.isDirectory(path));
}

/**
 * Goes one by one in the given order, so the order of the list is the preference and nothing after
 * a hit is probed.
 */
async function firstWhere(paths: string[], test: (path: string) => Promise<boolean>): Promise<string | null> {
  for (const path of paths) if (await test(path)) return path;
  return null;
}

export const firstExisting = (deps: ResolutionDeps, paths: string[]) =>
  firstWhere(paths, (path) => deps.exists(path));

export const firstFile = (deps: ResolutionDeps, paths: string[]) =>
  firstWhere(paths, (path) => isFile(deps, path));
