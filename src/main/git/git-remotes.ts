import { LOCAL_BRANCH_PREFIX } from "./git-repository";
import { optionalGitValue } from "./run-git";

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

export const gitConfig = (cwd: string, key: string) => optionalGitValue(["config", "--get", key], cwd);

export async function remoteUrlFor(cwd: string, remote: string | null): Promise<string | null> {
  return remote ? gitConfig(cwd, `remote.${remote}.url`) : null;
}

export const branchRemote = (cwd: string, branch: string) => gitConfig(cwd, `branch.${branch}.remote`);

export async function refExists(cwd: string, ref: string): Promise<boolean> {
  return (await optionalGitValue(["rev-parse", "--verify", "--quiet", ref], cwd)) !== null;
}

export async function resolveUpstream(cwd: string, branch: string): Promise<UpstreamRef | null> {
  const [remote, merge] = await Promise.all([
    branchRemote(cwd, branch),
    gitConfig(cwd, `branch.${branch}.merge`),
  ]);
  if (!remote || !merge?.startsWith(LOCAL_BRANCH_PREFIX)) return null;
  return { remote, branch: merge.slice(LOCAL_BRANCH_PREFIX.length) };
}

/** False when the configuration names an upstream that the remote doesn't have, or no longer has. */
export const hasPublishedUpstream = (cwd: string) => refExists(cwd, "@{upstream}");

/** The remote that pull requests go to. */
export async function resolveBaseRemote(cwd: string, upstream: UpstreamRef | null): Promise<string | null> {
  return (await remoteUrlFor(cwd, FORK_SOURCE_REMOTE)) ? FORK_SOURCE_REMOTE : (upstream?.remote ?? null);
}

/** A clone records it; a remote added by hand does not. */
export async function recordedDefaultBranch(cwd: string, remote: string): Promise<string | null> {
  const ref = await optionalGitValue(
    ["symbolic-ref", "--quiet", "--short", `refs/remotes/${remote}/HEAD`],
    cwd,
  );
  return ref?.startsWith(`${remote}/`) ? ref.slice(remote.length + 1) : null;
}

export async function defaultBranchForRemote(cwd: string, remote: string | null): Promise<string | null> {
  if (!remote || remote === LOCAL_REMOTE) return null;
  const recorded = await recordedDefaultBranch(cwd, remote);
  if (recorded) return recorded;
  for (const name of CONVENTIONAL_BASE_BRANCHES) {
    if (await refExists(cwd, `refs/remotes/${remote}/${name}`)) return name;
  }
  return null;
}

/**
 * The upstream a push may update. A feature branch made from origin/main tracks main,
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
  return baseBranches.includes(upstream.branch) ? null : upstream;
}

export async function countCommitsAheadOf(
  cwd: string,
  remote: string | null,
  branch: string | null,
): Promise<number | null> {
  if (!remote || !branch) return null;
  const count = await optionalGitValue(
    ["rev-list", "--count", `refs/remotes/${remote}/${branch}..HEAD`],
    cwd,
  );
  return count === null ? null : Number(count);
}

export function parseAheadBehind(text: string | null): { ahead: number; behind: number } {
  const counts = (text ?? "").trim().split(/\s+/).map(Number);
  const [behind = 0, ahead = 0] = counts.map((count) => (Number.isFinite(count) ? count : 0));
  return { ahead, behind };
}
