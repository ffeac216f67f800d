import type { OpenPullRequest } from "@shared/git/types";
import { parseJson } from "@shared/util/json";
import { z } from "zod";
import { ExpiringLookupCache } from "./expiring-lookup-cache";
import {
  branchRemote,
  DEFAULT_PUSH_REMOTE,
  type GitConfig,
  pushUpstream,
  remoteUrlFor,
  resolveBaseRemote,
  resolveUpstream,
} from "./git-remotes";
import { githubRepoFromRemote, repositoryOwner } from "./github-address";
import { runCommand } from "./github-cli";

const OPEN_PULL_REQUEST_CACHE_TTL_MS = 60_000;
/** Short, since the page polls the status and waits for this. */
const PULL_REQUEST_LOOKUP_TIMEOUT_MS = 10_000;
/** Forks can share a branch name. */
const PULL_REQUEST_LOOKUP_LIMIT = 20;

/** Which repository a branch's pull request goes to, and where it comes from. */
export interface PullRequestRoute {
  baseRemote: string | null;
  baseRepo: string | null;
  headRepo: string | null;
  headBranch: string;
}

const listedPullRequest = z.object({
  number: z.number(),
  url: z.string(),
  headRepositoryOwner: z.object({ login: z.string() }).optional().catch(undefined),
});

export const openPullRequests = new ExpiringLookupCache<OpenPullRequest | null>(
  OPEN_PULL_REQUEST_CACHE_TTL_MS,
);

export function pullRequestCacheKey({ baseRepo, headRepo, headBranch }: PullRequestRoute): string {
  return JSON.stringify([baseRepo, headRepo, headBranch]);
}

export async function pullRequestRoute(
  cwd: string,
  config: GitConfig,
  branch: string,
): Promise<PullRequestRoute> {
  const repoOf = (remote: string | null) => githubRepoFromRemote(remoteUrlFor(config, remote));
  const upstream = resolveUpstream(config, branch);
  const baseRemote = resolveBaseRemote(config, upstream);
  return {
    baseRemote,
    baseRepo: repoOf(baseRemote),
    headRepo: repoOf(branchRemote(config, branch)) ?? repoOf(DEFAULT_PUSH_REMOTE),
    headBranch: (await pushUpstream(cwd, branch, upstream))?.branch ?? branch,
  };
}

function parseOpenPullRequest(output: string, headOwner: string | null): OpenPullRequest | null {
  const rows = parseJson(output);
  if (!Array.isArray(rows)) return null;
  const isOurs = (owner?: string) => !owner || !headOwner || owner.toLowerCase() === headOwner.toLowerCase();
  const found = rows
    .flatMap((row) => listedPullRequest.safeParse(row).data ?? [])
    .find((row) => isOurs(row.headRepositoryOwner?.login));
  return found ? { number: found.number, url: found.url } : null;
}

/** The pull requests that a branch has in this state, as JSON with these fields. */
export function listPullRequests(
  cwd: string,
  { baseRepo, headBranch }: { baseRepo: string; headBranch: string },
  state: "open" | "merged",
  fields: string,
): Promise<string> {
  const args = [
    ...["pr", "list", "--repo", baseRepo, "--head", headBranch, "--state", state],
    ...["--json", fields, "--limit", String(PULL_REQUEST_LOOKUP_LIMIT)],
  ];
  return runCommand("gh", args, cwd, PULL_REQUEST_LOOKUP_TIMEOUT_MS);
}

/** A failed lookup reads as none, so that creating one stays possible and reports the real error. */
export async function findOpenPullRequest(
  cwd: string,
  config: GitConfig,
  branch: string,
): Promise<OpenPullRequest | null> {
  const route = await pullRequestRoute(cwd, config, branch);
  const { baseRepo, headBranch } = route;
  if (!baseRepo) return null;
  return openPullRequests.get(pullRequestCacheKey(route), () =>
    listPullRequests(cwd, { baseRepo, headBranch }, "open", "number,url,headRepositoryOwner").then(
      (output) => parseOpenPullRequest(output, repositoryOwner(route.headRepo)),
      () => null,
    ),
  );
}
