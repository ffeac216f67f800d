import type { LinkedRepo, LinkedRepoStatus } from "@shared/workspaces/linked-task";
import { isUnshipped } from "./commits-to-ship";
import { GIT_LINKED_SHIP_OPERATIONS, type LinkedShipOperations } from "./git-operations";

async function readRow(
  repo: LinkedRepo,
  focused: boolean,
  git: LinkedShipOperations,
): Promise<LinkedRepoStatus> {
  const { name, role, workPath, branch } = repo;
  const recorded: LinkedRepoStatus = {
    name,
    role,
    workPath,
    branch,
    exists: await git.exists(workPath),
    focused,
    changedFiles: 0,
    newFiles: [],
    pullRequestUrl: null,
    sourceWasDirty: repo.sourceWasDirty === true,
  };
  if (!recorded.exists) return recorded;
  try {
    const [status, changed] = await Promise.all([git.status(workPath), git.changedPaths(workPath)]);
    return {
      ...recorded,
      branch: status.branch,
      changedFiles: status.dirtyFiles,
      newFiles: changed.untracked,
      pullRequestUrl: status.openPullRequest?.url ?? null,
      ...((await isUnshipped(status, repo, git)) && { unshipped: true }),
    };
  } catch {
    // One broken repository must not take the rows of the others with it.
    return { ...recorded, unshipped: true };
  }
}

export function readLinkedRepoStatuses(
  repos: readonly LinkedRepo[],
  focusedName: string | undefined,
  operations = GIT_LINKED_SHIP_OPERATIONS,
): Promise<LinkedRepoStatus[]> {
  return Promise.all(repos.map((repo) => readRow(repo, repo.name === focusedName, operations)));
}
