import { type GitConveyorStatus, NOT_A_REPOSITORY_STATUS } from "@shared/git/types";
import {
  branchRemote,
  countCommitsAheadOf,
  DEFAULT_PUSH_REMOTE,
  defaultBranchForRemote,
  hasPublishedUpstream,
  parseAheadBehind,
  pushUpstream,
  remoteUrlFor,
  resolveBaseRemote,
  resolveUpstream,
  type UpstreamRef,
} from "./git-remotes";
import { inspectIfRepository } from "./git-repository";
import { githubRepoFromRemote } from "./github-address";
import { findOpenPullRequest } from "./open-pull-request";
import { countPorcelainFiles, countTrackedPorcelainFiles } from "./porcelain";
import { optionalGitValue } from "./run-git";

async function readBase(cwd: string, upstream: UpstreamRef | null, pushRemote: string | null) {
  const baseRemote = await resolveBaseRemote(cwd, upstream);
  const [baseBranch, baseUrl] = await Promise.all([
    defaultBranchForRemote(cwd, baseRemote),
    remoteUrlFor(cwd, baseRemote ?? pushRemote),
  ]);
  const aheadOfBase = await countCommitsAheadOf(cwd, baseRemote, baseBranch);
  return { baseBranch, aheadOfBase, pullRequestRepo: githubRepoFromRemote(baseUrl) };
}

/** Once the checkout is inspected, a question that git can't answer leaves its field empty. */
export async function getGitConveyorStatus(cwd: string): Promise<GitConveyorStatus> {
  const repository = await inspectIfRepository(cwd);
  if (!repository) return NOT_A_REPOSITORY_STATUS;
  const { branch, head, status } = repository;

  const [upstream, configuredRemote, remoteUrl, lastCommitMessage, distance] = await Promise.all([
    branch ? resolveUpstream(cwd, branch) : null,
    branch ? branchRemote(cwd, branch) : null,
    remoteUrlFor(cwd, DEFAULT_PUSH_REMOTE),
    optionalGitValue(["log", "-1", "--pretty=%s"], cwd),
    optionalGitValue(["rev-list", "--left-right", "--count", "@{upstream}...HEAD"], cwd),
  ]);
  const pushRemote = configuredRemote ?? (remoteUrl ? DEFAULT_PUSH_REMOTE : null);
  const [hasUpstream, pushTarget, { baseBranch, aheadOfBase, pullRequestRepo }] = await Promise.all([
    upstream ? hasPublishedUpstream(cwd) : false,
    branch ? pushUpstream(cwd, branch, upstream) : null,
    readBase(cwd, upstream, pushRemote),
  ]);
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
    openPullRequest: canHavePullRequest ? await findOpenPullRequest(cwd, branch) : null,
  };
}
