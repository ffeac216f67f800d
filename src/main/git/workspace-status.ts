import type { GitFileStatusMap } from "@shared/files/types";
import { emptyOutsideRepository, QUICK, runBoundedGit } from "./bounded-git";
import { PORCELAIN_Z_ARGS, parsePorcelainZEntries, UNTRACKED_STATUS } from "./porcelain";

const STATUS_UNCHANGED = " ";

/** Of the whole repository, also beyond the workspace folder. */
export async function readGitStatus(cwd: string): Promise<GitFileStatusMap> {
  const output = await emptyOutsideRepository(cwd, "status", runBoundedGit(PORCELAIN_Z_ARGS, cwd));
  return Object.fromEntries(
    parsePorcelainZEntries(output).map(({ path, index, worktree }) => [
      path,
      { index, worktree, isStaged: index !== STATUS_UNCHANGED && index !== UNTRACKED_STATUS },
    ]),
  );
}

/** Null when HEAD is detached, and whenever git fails. */
export async function readGitBranch(cwd: string): Promise<string | null> {
  return (await runBoundedGit(["branch", "--show-current"], cwd, QUICK).catch(() => "")).trim() || null;
}

export async function askGitPrefix(cwd: string): Promise<string> {
  // A folder's name may begin with a blank.
  return (await runBoundedGit(["rev-parse", "--show-prefix"], cwd, QUICK)).trimEnd();
}

/** The folder's place in its repository, such as "pkg/app/"; empty at the top. */
export const readGitPrefix = (cwd: string) => emptyOutsideRepository(cwd, "rev-parse", askGitPrefix(cwd));
