import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { withChangesElsewhere } from "./changes-elsewhere";
import { getGitConveyorStatus } from "./conveyor-status";
import {
  branchRemote,
  DEFAULT_PUSH_REMOTE,
  gitConfig,
  hasPublishedUpstream,
  LOCAL_REMOTE,
  pushUpstream,
  resolveUpstream,
} from "./git-remotes";
import { activeGitOperation, assertBranch, inspectGitRepository } from "./git-repository";
import { countTrackedPorcelainFiles } from "./porcelain";
import { runWithHooks } from "./run-git";

/** `meant`: the branch that the user has confirmed. */
export async function pushBranch(cwd: string, meant?: string): Promise<GitConveyorStatus> {
  const { branch, status } = await inspectGitRepository(cwd);
  assertBranch(branch, meant);
  if (!branch) throw new Error(t("errors.git.detachedHeadPush"));
  if (countTrackedPorcelainFiles(status) > 0)
    throw new Error(await withChangesElsewhere(t("errors.git.commitBeforePush"), cwd, ["tracked"]));
  const operation = await activeGitOperation(cwd);
  if (operation) throw new Error(t("errors.git.operationInProgressPush", { operation }));

  const config = await gitConfig(cwd);
  const upstream = await pushUpstream(cwd, branch, resolveUpstream(config, branch));
  const remote = upstream?.remote ?? branchRemote(config, branch) ?? DEFAULT_PUSH_REMOTE;
  if (remote === LOCAL_REMOTE) throw new Error(t("errors.git.pushUpstreamIsLocal"));

  const isPublished = upstream !== null && (await hasPublishedUpstream(cwd));
  const tracking = isPublished ? [] : ["--set-upstream"];
  await runWithHooks(["push", ...tracking, remote, `HEAD:${upstream?.branch ?? branch}`], cwd);
  return getGitConveyorStatus(cwd);
}
