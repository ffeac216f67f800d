import type { GitConveyorStatus } from "@shared/git/types";
import type { LinkedRepo } from "@shared/workspaces/linked-task";
import type { LinkedShipOperations } from "./git-operations";

/** Goes by the best evidence there is. */
function hasCommits(status: GitConveyorStatus, repo: LinkedRepo, committedNow: boolean): boolean {
  if (status.aheadOfBase !== null) return status.aheadOfBase > 0;
  if (committedNow) return true;
  if (repo.baseRef) return status.head !== repo.baseRef;
  return status.hasUpstream && status.ahead > 0;
}

/** An open pull request gets every commit; to open one takes changes that the task has made. */
export async function hasCommitsToShip(
  status: GitConveyorStatus,
  repo: LinkedRepo,
  committedNow: boolean,
  git: LinkedShipOperations,
): Promise<boolean> {
  if (!hasCommits(status, repo, committedNow)) return false;
  if (status.openPullRequest || !status.branch) return true;
  return git.hasOwnChanges(repo.workPath, status.branch, repo.baseRef);
}

export const needsPush = ({ ahead, hasUpstream }: GitConveyorStatus) => ahead > 0 || !hasUpstream;
