import type { CreatedPullRequest, PullRequestOptions } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { withChangesElsewhere } from "./changes-elsewhere";
import { getGitConveyorStatus } from "./conveyor-status";
import { defaultBranchForRemote, gitConfig } from "./git-remotes";
import { assertBranch } from "./git-repository";
import {
  extractGitHubPullRequestUrl,
  extractUrl,
  pullRequestNumberFromUrl,
  repositoryOwner,
} from "./github-address";
import { runCommand } from "./github-cli";
import {
  openPullRequests,
  type PullRequestRoute,
  pullRequestCacheKey,
  pullRequestRoute,
} from "./open-pull-request";

async function branchReadyForPullRequest(cwd: string, meant?: string): Promise<string> {
  const { branch, dirtyTrackedFiles, hasUpstream, ahead, openPullRequest } = await getGitConveyorStatus(cwd);
  assertBranch(branch, meant);
  if (dirtyTrackedFiles > 0)
    throw new Error(await withChangesElsewhere(t("errors.git.commitBeforePullRequest"), cwd, ["tracked"]));
  if (!hasUpstream || ahead > 0) throw new Error(t("errors.git.pushBeforePullRequest"));
  if (openPullRequest) throw new Error(t("errors.git.pullRequestExists", { ...openPullRequest }));
  if (!branch) throw new Error(t("errors.git.namedBranchRequired"));
  return branch;
}

/** So that the next status shows the new pull request at once, or at least asks GitHub again. */
function rememberCreated(route: PullRequestRoute, url: string | null): void {
  const number = url === null ? null : pullRequestNumberFromUrl(url);
  if (url !== null && number !== null) openPullRequests.set(pullRequestCacheKey(route), { number, url });
  else openPullRequests.delete(pullRequestCacheKey(route));
}

export async function createPullRequest(
  cwd: string,
  options: PullRequestOptions,
): Promise<CreatedPullRequest> {
  const title = options.title.trim();
  if (!title) throw new Error(t("errors.git.pullRequestTitleRequired"));
  const branch = await branchReadyForPullRequest(cwd, options.branch);
  const route = await pullRequestRoute(cwd, await gitConfig(cwd), branch);
  const base = options.base?.trim() || (await defaultBranchForRemote(cwd, route.baseRemote));
  if (!base) throw new Error(t("errors.git.pullRequestBaseMissing"));

  const owner = repositoryOwner(route.headRepo);
  const args = [
    ...["pr", "create"],
    ...(route.baseRepo ? ["--repo", route.baseRepo] : []),
    ...["--base", base, "--head", owner ? `${owner}:${route.headBranch}` : route.headBranch],
    ...["--title", title, "--body", options.body.trim()],
    ...(options.draft ? ["--draft"] : []),
  ];
  const output = await runCommand("gh", args, cwd).catch((error) => {
    // The agent may just have opened one, or the answer to an earlier try got lost: then the refusal names it.
    rememberCreated(route, extractGitHubPullRequestUrl(String(error)));
    throw error;
  });
  const url = extractUrl(output);
  rememberCreated(route, url);
  return { url, output };
}
