import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { withChangesElsewhere } from "./changes-elsewhere";
import { getGitConveyorStatus } from "./conveyor-status";
import { envWithSettings } from "./git-env";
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
import { optionalGitValue, runWithHooks } from "./run-git";

/** Patient, since some services say nothing while they work on what they got. */
const SILENT_HTTP_SECONDS = 300;
/** To the third question in a row without an answer, ssh ends. A server that is busy answers them. */
const SSH_QUESTION_SECONDS = 20;

/**
 * For git's talks with a remote. A line that died, as while the laptop slept, would hold them up for ever, and with them
 * every other git operation. Git and ssh notice that themselves when they are told to.
 */
export async function remoteEnv(cwd: string): Promise<NodeJS.ProcessEnv> {
  const env = envWithSettings({
    "http.lowSpeedLimit": "1",
    "http.lowSpeedTime": String(SILENT_HTTP_SECONDS),
  });
  const ownSsh =
    env.GIT_SSH_COMMAND || env.GIT_SSH || (await optionalGitValue(["config", "core.sshCommand"], cwd));
  if (!ownSsh) env.GIT_SSH_COMMAND = `ssh -o ServerAliveInterval=${SSH_QUESTION_SECONDS}`;
  return env;
}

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
  const args = ["push", ...tracking, remote, `HEAD:${upstream?.branch ?? branch}`];
  await runWithHooks(args, cwd, { env: await remoteEnv(cwd) });
  return getGitConveyorStatus(cwd);
}
