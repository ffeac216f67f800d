import { describeOruStartFailure } from "@main/engine/lookup/failure-texts";
import { getOruCli } from "@main/engine/lookup/oru-cli";
import { escapeCmdSpawn, type Invocation, isCmdShim } from "@main/engine/process/cmd-escape";
import { buildOruRunEnv } from "@main/engine/process/oru-dotenv";
import { buildOruInvocation } from "@main/engine/process/oru-launch";
import { childProcessEnv } from "@main/engine/process/windows-exe-search";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { type CouncilAgentId, councilAgentLabel } from "@shared/council/council-config";
import { t } from "@shared/i18n/translate";
import { findInstalledTool } from "./agent-detection";
import { consultantArgs } from "./consultant-tools";

export interface ConsultantLaunch {
  invocation: Invocation;
  /** Through the Windows command interpreter. */
  shell: boolean;
  env: NodeJS.ProcessEnv;
}

async function engineLaunch(cwd: string): Promise<ConsultantLaunch> {
  const cli = await getOruCli();
  if (cli.failureReason) throw new Error(describeOruStartFailure(cli.failureReason));
  const shell = cli.needsShell;
  // As in a conversation, Quon must not run the extensions of a project that nobody has reviewed.
  const guard = cli.kind === "quon" && !workspaceTrustStore.isTrusted(cwd) ? ["--no-extensions"] : [];
  return {
    invocation: buildOruInvocation(cli, [...consultantArgs("oru", cli.kind), ...guard]),
    shell,
    env: buildOruRunEnv(shell),
  };
}

/** How to start a member now; rejects with the reason, in the user's language, when it can't be. */
export async function buildConsultantLaunch(id: CouncilAgentId, cwd: string): Promise<ConsultantLaunch> {
  if (id === "oru") return engineLaunch(cwd);
  const executable = await findInstalledTool(id);
  if (!executable) throw new Error(t("errors.council.agentNotFound", { agent: councilAgentLabel(id) }));
  const shell = isCmdShim(process.platform === "win32", executable);
  return {
    invocation: escapeCmdSpawn(shell, executable, consultantArgs(id)),
    shell,
    env: childProcessEnv(shell),
  };
}
