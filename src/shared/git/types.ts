export interface OpenPullRequest {
  number: number;
  url: string;
}

export interface GitConveyorStatus {
  /** Null when HEAD is detached. */
  branch: string | null;
  /** Empty before the first commit. */
  head: string;
  lastCommitMessage: string | null;
  /** Changed and untracked files; a rename counts once. */
  dirtyFiles: number;
  dirtyTrackedFiles: number;
  ahead: number;
  behind: number;
  /** The branch is published: it has an upstream, and that exists on the remote. */
  hasUpstream: boolean;
  pushRemote: string | null;
  /** The remote branch a push updates; null when it publishes the branch under its own name. */
  upstreamBranch: string | null;
  baseBranch: string | null;
  aheadOfBase: number | null;
  /** The address of "origin". */
  remoteUrl: string | null;
  /** "owner/name" of the GitHub repository that pull requests go to. */
  pullRequestRepo: string | null;
  openPullRequest: OpenPullRequest | null;
}

export const NOT_A_REPOSITORY_STATUS: GitConveyorStatus = Object.freeze({
  branch: null,
  head: "",
  lastCommitMessage: null,
  dirtyFiles: 0,
  dirtyTrackedFiles: 0,
  ahead: 0,
  behind: 0,
  hasUpstream: false,
  pushRemote: null,
  upstreamBranch: null,
  baseBranch: null,
  aheadOfBase: null,
  remoteUrl: null,
  pullRequestRepo: null,
  openPullRequest: null,
});

export type BranchChangeResult =
  | { ok: true; status: GitConveyorStatus }
  /** With `leavesCommits`, the same switch may be asked for again with `leaveCommits`. */
  | { ok: false; error: string; leavesCommits?: true };

export const GIT_COMMIT_MESSAGE_CONFIG = {
  maxMessageLength: 10_000,
  maxSuggestionLength: 120,
  /** Of the diff inside the prompt. */
  maxDiffBytes: 120_000,
  maxOutputBytes: 1_000_000,
  timeoutMs: 60_000,
} as const;

/** Without `paths`, a commit takes what is staged, else the tracked changes of the workspace folder. */
export interface CommitSelection {
  /** Commit only these files, named from the repository root. */
  paths?: string[];
  /** The untracked files among `paths` that the user chose. */
  newFiles?: string[];
}

export interface CommitOptions extends CommitSelection {
  message: string;
}

export interface CommitMessageRequest extends CommitSelection {
  /** Write a new subject although this diff has one already. */
  force: boolean;
}

export type CommitMessageErrorCode = "generation-failed" | "timed-out" | "engine-unavailable";

/** Both are null when there is nothing to commit. */
export interface CommitMessageSuggestion {
  message: string | null;
  error: CommitMessageErrorCode | null;
}

export interface PullRequestOptions {
  title: string;
  body: string;
  base?: string;
  draft?: boolean;
  /** Whose text it is. It fails when another is checked out by now. */
  branch?: string;
}

export interface CreatedPullRequest {
  url: string | null;
  output: string;
}
