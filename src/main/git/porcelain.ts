import { outputLines, readGit } from "./run-git";

/** Of both letters. */
export const UNTRACKED_STATUS = "?";
const UNTRACKED_PORCELAIN_PREFIX = "??";
export const IGNORED_PORCELAIN_PREFIX = "!!";
/** A rename or a copy: the path it came from follows as a field of its own. */
const PORCELAIN_PAIRED_CODES = /[RC]/;
const PORCELAIN_PATH_OFFSET = "XY ".length;

export const PORCELAIN_Z_ARGS = ["status", "--porcelain=v1", "-z", "--untracked-files=all"];

export interface PorcelainEntry {
  index: string;
  worktree: string;
  /** From the repository root. */
  path: string;
  originalPath: string | null;
}

interface ChangedPaths {
  tracked: string[];
  untracked: string[];
}

export const countPorcelainFiles = (status: string) => outputLines(status).length;

export function countTrackedPorcelainFiles(status: string): number {
  return outputLines(status).filter((row) => !row.startsWith(UNTRACKED_PORCELAIN_PREFIX)).length;
}

export function parsePorcelainZEntries(output: string): PorcelainEntry[] {
  const entries: PorcelainEntry[] = [];
  const fields = output.split("\0").values();
  for (const field of fields) {
    if (field.length <= PORCELAIN_PATH_OFFSET) continue;
    const [index, worktree] = [field.charAt(0), field.charAt(1)];
    const originalPath = PORCELAIN_PAIRED_CODES.test(index + worktree) ? fields.next().value || null : null;
    entries.push({ index, worktree, path: field.slice(PORCELAIN_PATH_OFFSET), originalPath });
  }
  return entries;
}

export function parsePorcelainZ(output: string): ChangedPaths {
  const changed: ChangedPaths = { tracked: [], untracked: [] };
  for (const { index, worktree, path, originalPath } of parsePorcelainZEntries(output)) {
    const code = index + worktree;
    if (code === UNTRACKED_PORCELAIN_PREFIX) changed.untracked.push(path);
    else if (code !== IGNORED_PORCELAIN_PREFIX)
      changed.tracked.push(path, ...(originalPath ? [originalPath] : []));
  }
  return changed;
}

export async function listChangedPaths(cwd: string): Promise<ChangedPaths> {
  return parsePorcelainZ(await readGit(PORCELAIN_Z_ARGS, cwd));
}
