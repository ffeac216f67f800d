import { LOCAL_BRANCH_PREFIX } from "./git-repository";
import { optionalGitValue, outputFields, outputLines } from "./run-git";

export const DEFAULT_PUSH_REMOTE = "origin";
/** What git calls the repository itself when a branch tracks another local branch. */
export const LOCAL_REMOTE = ".";
/** In a fork, the repository it was forked from. */
const FORK_SOURCE_REMOTE = "upstream";
/** Assumed, in this order, when a remote records no default branch. */
export const CONVENTIONAL_BASE_BRANCHES: readonly string[] = ["main", "master"];

export interface UpstreamRef {
  remote: string;
  branch: string;
}

/** What a repository's configuration says of its branches and remotes, by key. */
export type GitConfig = ReadonlyMap<string, string>;

/** In one run, since the status is polled and needs a dozen of these values. Empty when git fails. */
export async function gitConfig(cwd: string): Promise<GitConfig> {
  const output = await optionalGitValue(["config", "-z", "--get-regexp", "^(branch|remote)\\."], cwd);
  return new Map(
    outputFields(output ?? "").map((entry) => {
      const [key = ""] = entry.split("\n", 1);
      return [key, entry.slice(key.length).trim()];
    }),
  );
}

export function remoteUrlFor(config: GitConfig, remote: string | null): string | null {
  return (remote && config.get(`remote.${remote}.url`)) || null;
}

export const remoteUrls = (config: GitConfig): string[] =>
  [...config].flatMap(([key, value]) => (/^remote\..+\.url$/.test(key) ? value : []));

export const branchRemote = (config: GitConfig, branch: string) =>
  config.get(`branch.${branch}.remote`) || null;

export async function refExists(cwd: string, ref: string): Promise<boolean> {
  return (await optionalGitValue(["rev-parse", "--verify", "--quiet", ref], cwd)) !== null;
}

export function resolveUpstream(config: GitConfig, branch: string): UpstreamRef | null {
  const remote = branchRemote(config, branch);
  const merge = config.get(`branch.${branch}.merge`);
  if (!remote || !merge?.startsWith(LOCAL_BRANCH_PREFIX)) return null;
  return { remote, branch: merge.slice(LOCAL_BRANCH_PREFIX.length) };
}

/** Where git keeps what it last saw of a remote's branch. */
export const trackingRef = ({ remote, branch }: UpstreamRef) => `refs/remotes/${remote}/${branch}`;

/**
 * The upstream of the current branch as it was last seen. Null when the remote doesn't have it, or no longer has. A clone of a
 * single branch knows only from our pushes that there are others.
 */
export async function publishedUpstream(cwd: string, upstream: UpstreamRef): Promise<string | null> {
  for (const ref of ["@{upstream}", trackingRef(upstream)]) if (await refExists(cwd, ref)) return ref;
  return null;
}

/** The remote that pull requests go to. */
export function resolveBaseRemote(config: GitConfig, upstream: UpstreamRef | null): string | null {
  return remoteUrlFor(config, FORK_SOURCE_REMOTE) ? FORK_SOURCE_REMOTE : (upstream?.remote ?? null);
}

/** A clone records it; a remote added by hand does not. */
export async function recordedDefaultBranch(cwd: string, remote: string): Promise<string | null> {
  const ref = await optionalGitValue(
    ["symbolic-ref", "--quiet", "--short", trackingRef({ remote, branch: "HEAD" })],
    cwd,
  );
  return ref?.startsWith(`${remote}/`) ? ref.slice(remote.length + 1) : null;
}

export async function defaultBranchForRemote(cwd: string, remote: string | null): Promise<string | null> {
  if (!remote || remote === LOCAL_REMOTE) return null;
  const recorded = await recordedDefaultBranch(cwd, remote);
  if (recorded) return recorded;
  // Until a push has asked: a fork mostly has the one of its source.
  const ofFork = remote === FORK_SOURCE_REMOTE && (await recordedDefaultBranch(cwd, DEFAULT_PUSH_REMOTE));
  for (const name of ofFork ? [ofFork, ...CONVENTIONAL_BASE_BRANCHES] : CONVENTIONAL_BASE_BRANCHES) {
    if (await refExists(cwd, trackingRef({ remote, branch: name }))) return name;
  }
  return null;
}

/** By the branch's own log: git makes the remote branch that one begins with its upstream, unasked. */
async function beganWith(cwd: string, branch: string, upstream: UpstreamRef): Promise<boolean> {
  const log = await optionalGitValue(["reflog", "show", "--format=%gs", LOCAL_BRANCH_PREFIX + branch], cwd);
  return outputLines(log ?? "").some((line) => {
    const start = /^branch: (?:Created from|Reset to) (?:(?:refs\/)?remotes\/)?(.+)$/.exec(line)?.[1];
    return start === `${upstream.remote}/${upstream.branch}`;
  });
}

/**
 * The upstream a push may update. A feature branch made from origin/main or origin/develop tracks that one,
 * and must be published under its own name instead: for it the answer is null.
 */
export async function pushUpstream(
  cwd: string,
  branch: string,
  upstream: UpstreamRef | null,
): Promise<UpstreamRef | null> {
  if (!upstream || upstream.branch === branch || CONVENTIONAL_BASE_BRANCHES.includes(branch)) return upstream;
  const recorded = await recordedDefaultBranch(cwd, upstream.remote);
  const baseBranches = recorded ? [recorded] : CONVENTIONAL_BASE_BRANCHES;
  const isBase = baseBranches.includes(upstream.branch) || (await beganWith(cwd, branch, upstream));
  return isBase ? null : upstream;
}

export async function countCommitsAheadOf(
  cwd: string,
  remote: string | null,
  branch: string | null,
): Promise<number | null> {
  if (!remote || !branch) return null;
  const count = await optionalGitValue(
    ["rev-list", "--count", `${trackingRef({ remote, branch })}..HEAD`],
    cwd,
  );
  return count === null ? null : Number(count);
}

export function parseAheadBehind(text: string | null): { ahead: number; behind: number } {
  const counts = (text ?? "").trim().split(/\s+/).map(Number);
  const [behind = 0, ahead = 0] = counts.map((count) => (Number.isFinite(count) ? count : 0));
  return { ahead, behind };
}
