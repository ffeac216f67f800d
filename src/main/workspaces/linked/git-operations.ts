import { commitTracked } from "@main/git/conveyor-commit";
import { createPullRequest } from "@main/git/conveyor-pull-request";
import { pushBranch } from "@main/git/conveyor-push";
import { getGitConveyorStatus } from "@main/git/conveyor-status";
import { readPullRequestBody, updatePullRequestBody } from "@main/git/github-cli";
import { isMerged } from "@main/git/merged-pull-request";
import { openPullRequests } from "@main/git/open-pull-request";
import { hasOwnChanges, hasTakenBack } from "@main/git/own-changes";
import { listChangedPaths } from "@main/git/porcelain";
import { takeUpMerged } from "@main/git/take-up-merged";
import { pathExists } from "@main/util/path-exists";

/** All that the status rows and a ship do to a repository. */
export const GIT_LINKED_SHIP_OPERATIONS = {
  exists: pathExists,
  status: getGitConveyorStatus,
  changedPaths: listChangedPaths,
  hasOwnChanges,
  hasTakenBack,
  isMerged,
  takeUpMerged,
  /** For whoever must know which of them are still open. */
  forgetPullRequests: () => openPullRequests.clear(),
  commit: commitTracked,
  push: pushBranch,
  createPullRequest,
  readPullRequestBody,
  updatePullRequestBody,
};

export type LinkedShipOperations = typeof GIT_LINKED_SHIP_OPERATIONS;
