import type { GitConveyorStatus } from "@shared/git/types";
import { parseJson } from "@shared/util/json";
import { z } from "zod";
import { gitConfig } from "./git-remotes";
import { listPullRequests, pullRequestRoute } from "./open-pull-request";

const commit = z.object({ oid: z.string() });
const mergedPullRequests = z.array(z.object({ headRefOid: z.string(), commits: z.array(commit) }));

/** The commits with which a branch was merged. A failed lookup reads as none, as that for an open pull request does. */
export async function mergedCommits(cwd: string, branch: string): Promise<Set<string>> {
  const { baseRepo, headBranch } = await pullRequestRoute(cwd, await gitConfig(cwd), branch);
  if (!baseRepo) return new Set();
  const output = await listPullRequests(cwd, { baseRepo, headBranch }, "merged", "headRefOid,commits").catch(
    () => "",
  );
  const merged = mergedPullRequests.safeParse(parseJson(output)).data ?? [];
  // GitHub may add a commit to bring a branch up to date. It lists the first hundred only.
  return new Set(merged.flatMap(({ headRefOid, commits }) => [headRefOid, ...commits.map(({ oid }) => oid)]));
}

/** Whether the branch was merged as it is now. Git itself can't tell: after a squash the base has none of its commits. */
export const isMerged = async (cwd: string, { branch, head }: GitConveyorStatus) =>
  branch !== null && (await mergedCommits(cwd, branch)).has(head);
