import { type GitConveyorStatus, NOT_A_REPOSITORY_STATUS } from "@shared/git/types";
import {
  branchRemote,
  countCommitsAheadOf,
  DEFAULT_PUSH_REMOTE,
  defaultBranchForRemote,
  gitConfig,
  parseAheadBehind,
  publishedUpstream,
  pushUpstream,
  remoteUrlFor,
  resolveBaseRemote,
  resolveUpstream,
} from "./git-remotes";
import { inspectIfRepository } from "./git-repository";
import { githubRepoFromRemote } from "./github-address";
import { findOpenPullRequest } from "./open-pull-request";
import { countPorcelainFiles, countTrackedPorcelainFiles } from "./porcelain";
import { optionalGitValue } from "./run-git";

async function readBase(cwd: string, baseRemote: string | null) {
  const baseBranch = await defaultBranchForRemote(cwd, baseRemote);
  return { baseBranch, aheadOfBase: await countCommitsAheadOf(cwd, baseRemote, baseBranch) };
}

/** Once the checkout is inspected, a question that git can't answer leaves its field empty. */
export async function getGitConveyorStatus(cwd: string): Promise<GitConveyorStatus> {
  const repository = await inspectIfRepository(cwd);
  if (!repository) return NOT_A_REPOSITORY_STATUS;
  const { branch, head, status } = repository;

  const config = await gitConfig(cwd);
  const upstream = branch ? resolveUpstream(config, branch) : null;
  const published = upstream && (await publishedUpstream(cwd, upstream));
  const remoteUrl = remoteUrlFor(config, DEFAULT_PUSH_REMOTE);
  const pushRemote = (branch && branchRemote(config, branch)) || (remoteUrl && DEFAULT_PUSH_REMOTE);
  const baseRemote = resolveBaseRemote(config, upstream);
  const pullRequestRepo = githubRepoFromRemote(remoteUrlFor(config, baseRemote ?? pushRemote));

  const [lastCommitMessage, distance, pushTarget, { baseBranch, aheadOfBase }] = await Promise.all([
    optionalGitValue(["log", "-1", "--pretty=%s"], cwd),
    published && optionalGitValue(["rev-list", "--left-right", "--count", `${published}...HEAD`], cwd),
    branch ? pushUpstream(cwd, branch, upstream) : null,
    readBase(cwd, baseRemote),
  ]);
  const hasUpstream = published !== null;
  const canHavePullRequest = branch && hasUpstream && pullRequestRepo && branch !== baseBranch;

  return {
    branch,
    head,
    lastCommitMessage,
    dirtyFiles: countPorcelainFiles(status),
    dirtyTrackedFiles: countTrackedPorcelainFiles(status),
    ...parseAheadBehind(distance),
    hasUpstream,
    pushRemote,
    upstreamBranch: pushTarget?.branch ?? null,
    baseBranch,
    aheadOfBase,
    remoteUrl,
    pullRequestRepo,
    openPullRequest: canHavePullRequest ? await findOpenPullRequest(cwd, config, branch) : null,
  };
}
