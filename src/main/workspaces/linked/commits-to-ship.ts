import type { GitConveyorStatus } from "@shared/git/types";
import type { LinkedRepo } from "@shared/workspaces/linked-task";

/** Goes by the best evidence there is; a fresh worktree that nobody changed has nothing to ship. */
export function hasCommitsToShip(
  status: GitConveyorStatus,
  repo: LinkedRepo,
  committedNow: boolean,
): boolean {
  if (status.aheadOfBase !== null) return status.aheadOfBase > 0;
  if (committedNow) return true;
  if (repo.baseRef) return status.head !== repo.baseRef;
  return status.hasUpstream && status.ahead > 0;
}

export const needsPush = ({ ahead, hasUpstream }: GitConveyorStatus) => ahead > 0 || !hasUpstream;
