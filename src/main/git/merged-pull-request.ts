import type { GitConveyorStatus } from "@shared/git/types";
import { parseJson } from "@shared/util/json";
import { z } from "zod";
import { gitConfig } from "./git-remotes";
import { listPullRequests, pullRequestRoute } from "./open-pull-request";

const mergedPullRequests = z.array(z.object({ headRefOid: z.string() }));

/**
 * Whether the branch was merged as it is now. Git itself can't tell: after a squash the base has none of its commits. A
 * failed lookup reads as no, as that for an open one does.
 */
export async function isMerged(cwd: string, { branch, head }: GitConveyorStatus): Promise<boolean> {
  if (!branch) return false;
  const { baseRepo, headBranch } = await pullRequestRoute(cwd, await gitConfig(cwd), branch);
  if (!baseRepo) return false;
  const output = await listPullRequests(cwd, { baseRepo, headBranch }, "merged", "headRefOid").catch(
    () => "",
  );
  const merged = mergedPullRequests.safeParse(parseJson(output)).data ?? [];
  return merged.some(({ headRefOid }) => headRefOid === head);
}
