import { CONVENTIONAL_BASE_BRANCHES } from "@main/git/git-remotes";
import { hasCommitsToShip, hasMoved, needsPush } from "@main/workspaces/linked/commits-to-ship";
import type { LinkedShipOperations } from "@main/workspaces/linked/git-operations";
import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import type { RepoShipResult, ShipRequest, ShipStep } from "@shared/linked-tasks/ship";
import { errorMessage } from "@shared/util/errors";
import type { LinkedRepo } from "@shared/workspaces/linked-task";

function onBaseBranch({ branch, baseBranch }: GitConveyorStatus): boolean {
  if (!branch) return false;
  return baseBranch ? branch === baseBranch : CONVENTIONAL_BASE_BRANCHES.includes(branch);
}

/** The chosen files that are still new. */
async function chosenNewFiles(repo: LinkedRepo, request: ShipRequest, git: LinkedShipOperations) {
  const chosen = Object.hasOwn(request.newFiles, repo.name) ? request.newFiles[repo.name] : undefined;
  if (!chosen?.length) return [];
  const untracked = new Set((await git.changedPaths(repo.workPath)).untracked);
  return chosen.filter((path) => untracked.has(path));
}

/** Commit, push, pull request: each only when needed, so shipping again resumes where a failure left off. */
export async function shipRepository(
  repo: LinkedRepo,
  request: ShipRequest,
  git: LinkedShipOperations,
): Promise<RepoShipResult> {
  const { name, workPath } = repo;
  if (!(await git.exists(workPath))) return { name, outcome: "missing", pullRequestUrl: null };

  let step: ShipStep = "commit";
  try {
    let status = await git.status(workPath);
    const newFiles = await chosenNewFiles(repo, request, git);
    const hasChanges = status.dirtyTrackedFiles > 0 || newFiles.length > 0;
    if (onBaseBranch(status) && (hasChanges || (await hasCommitsToShip(status, repo, false, git)))) {
      throw new Error(t("repoSets.ship.errors.onBaseBranch", { branch: status.branch }));
    }
    if (hasChanges) status = await git.commit(workPath, { message: request.message, newFiles });
    else if (
      !status.openPullRequest &&
      (await hasCommitsToShip(status, repo, false, git)) &&
      (await git.isMerged(workPath, status))
    ) {
      return { name, outcome: "unchanged", pullRequestUrl: null };
    }
    if (!status.openPullRequest && hasMoved(status, repo)) status = await git.takeUpMerged(workPath, status);

    step = "push";
    const mustPush = needsPush(status) && (await hasCommitsToShip(status, repo, hasChanges, git));
    if (mustPush) status = await git.push(workPath);

    step = "pullRequest";
    const shipped = hasChanges || mustPush;
    if (status.openPullRequest || !status.branch || !(await hasCommitsToShip(status, repo, shipped, git))) {
      return {
        name,
        // A commit that only undoes unpublished ones stays here.
        outcome: mustPush ? "shipped" : "unchanged",
        pullRequestUrl: status.openPullRequest?.url ?? null,
      };
    }
    if (!status.pullRequestRepo) throw new Error(t("conveyor.errors.prNeedsGitHub"));
    const { url } = await git.createPullRequest(workPath, { title: request.title, body: request.body });
    return { name, outcome: "shipped", pullRequestUrl: url };
  } catch (error) {
    return { name, outcome: "failed", failedStep: step, error: errorMessage(error), pullRequestUrl: null };
  }
}
