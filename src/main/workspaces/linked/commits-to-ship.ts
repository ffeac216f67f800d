import type { GitConveyorStatus } from "@shared/git/types";
import type { LinkedRepo } from "@shared/workspaces/linked-task";
import type { LinkedShipOperations } from "./git-operations";

/** Whether the task has got commits. Older tasks in place don't know. */
export const hasMoved = ({ head }: GitConveyorStatus, { baseRef }: LinkedRepo) =>
  baseRef !== undefined && head !== baseRef;

/** Goes by the best evidence there is. */
function hasCommits(status: GitConveyorStatus, repo: LinkedRepo, committedNow: boolean): boolean {
  if (status.head === repo.baseRef) return false;
  if (status.aheadOfBase !== null) return status.aheadOfBase > 0;
  if (committedNow || hasMoved(status, repo)) return true;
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

/** Also says yes when all that was published is undone: it may have been merged meanwhile. */
export async function isUnshipped(
  status: GitConveyorStatus,
  repo: LinkedRepo,
  git: LinkedShipOperations,
): Promise<boolean> {
  if (status.openPullRequest) return needsPush(status) && hasCommitsToShip(status, repo, false, git);
  if (await hasCommitsToShip(status, repo, false, git)) return true;
  return hasMoved(status, repo) && git.hasTakenBack(repo.workPath, status.branch);
}
