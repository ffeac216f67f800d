import { mkdtemp, readFile, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathExists } from "@main/util/path-exists";
import { resolveGitPath } from "./git-repository";
import { gitValue } from "./run-git";

const THROWAWAY_FOLDER_PREFIX = "oru-desktop-commit-";

/** Returns what puts the index back. Like git, that works through the lock file and fails when it is taken. */
async function snapshotIndex(cwd: string): Promise<() => Promise<void>> {
  const index = await resolveGitPath(cwd, await gitValue(["rev-parse", "--git-path", "index"], cwd));
  if (!(await pathExists(index))) return () => rm(index, { force: true });
  const [bytes, { mtime }] = await Promise.all([readFile(index), stat(index)]);
  const lock = `${index}.lock`;
  return async () => {
    await writeFile(lock, "", { flag: "wx" });
    try {
      await writeFile(lock, bytes);
      // Git looks again at every file that is as young as the index, so the age belongs to the content.
      await utimes(lock, mtime, mtime);
      await rename(lock, index);
    } catch (error) {
      await rm(lock, { force: true });
      throw error;
    }
  };
}

/** Keeps the file itself: read back from a tree, the index would lose marks such as intent-to-add and skip-worktree. */
export async function restoreIndexOnFailure(cwd: string, change: () => Promise<void>): Promise<void> {
  const restore = await snapshotIndex(cwd);
  try {
    await change();
  } catch (error) {
    // The user must hear why the change failed, even if the index is locked by now.
    await restore().catch(() => {});
    throw error;
  }
}

/** `use` gets the path of an index that doesn't exist yet. */
export async function withThrowawayIndex<Result>(
  use: (indexFile: string) => Promise<Result>,
): Promise<Result> {
  const folder = await mkdtemp(join(tmpdir(), THROWAWAY_FOLDER_PREFIX));
  try {
    return await use(join(folder, "index"));
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
