import type { GitConveyorStatus } from "@shared/git/types";
import { parseJson } from "@shared/util/json";
import { z } from "zod";
import { gitConfig } from "./git-remotes";
import { listPullRequests, pullRequestRoute } from "./open-pull-request";

const commit = z.object({ oid: z.string() });
const mergedPullRequests = z.array(z.object({ headRefOid: z.string(), commits: z.array(commit) }));

/**
 * Whether the branch was merged as it is now. Git itself can't tell: after a squash the base has none of its commits. A
 * failed lookup reads as no, as that for an open one does.
 */
export async function isMerged(cwd: string, { branch, head }: GitConveyorStatus): Promise<boolean> {
  if (!branch) return false;
  const { baseRepo, headBranch } = await pullRequestRoute(cwd, await gitConfig(cwd), branch);
  if (!baseRepo) return false;
  const output = await listPullRequests(cwd, { baseRepo, headBranch }, "merged", "headRefOid,commits").catch(
    () => "",
  );
  const merged = mergedPullRequests.safeParse(parseJson(output)).data ?? [];
  // GitHub may add a commit to bring a branch up to date. It lists the first hundred only.
  return merged.some(
    ({ headRefOid, commits }) => headRefOid === head || commits.some(({ oid }) => oid === head),
  );
}
