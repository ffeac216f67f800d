import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { withChangesElsewhere } from "./changes-elsewhere";
import { getGitConveyorStatus } from "./conveyor-status";
import {
  branchRemote,
  DEFAULT_PUSH_REMOTE,
  gitConfig,
  LOCAL_REMOTE,
  publishedUpstream,
  pushUpstream,
  refExists,
  resolveBaseRemote,
  resolveUpstream,
  trackingRef,
  type UpstreamRef,
} from "./git-remotes";
import { activeGitOperation, assertBranch, inspectGitRepository } from "./git-repository";
import { countTrackedPorcelainFiles } from "./porcelain";
import { recordDefaultBranch } from "./record-default-branch";
import { remoteEnv } from "./remote-env";
import { runGit, runWithHooks } from "./run-git";

/** In a clone of a single branch, git itself notes nothing of others. */
async function notePush(cwd: string, target: UpstreamRef, head: string): Promise<void> {
  if (!(await refExists(cwd, "@{upstream}"))) await runGit(["update-ref", trackingRef(target), head], cwd);
}

/** `meant`: the branch that the user has confirmed. */
export async function pushBranch(cwd: string, meant?: string): Promise<GitConveyorStatus> {
  const { branch, head, status } = await inspectGitRepository(cwd);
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

  const isPublished = upstream !== null && (await publishedUpstream(cwd, upstream));
  const tracking = isPublished ? [] : ["--set-upstream"];
  const target = { remote, branch: upstream?.branch ?? branch };
  await runWithHooks(["push", ...tracking, remote, `HEAD:${target.branch}`], cwd, {
    env: await remoteEnv(cwd),
  });
  // The push has succeeded, whatever comes of these.
  await Promise.allSettled([
    notePush(cwd, target, head),
    recordDefaultBranch(cwd, resolveBaseRemote(config, target) ?? remote),
  ]);
  return getGitConveyorStatus(cwd);
}
