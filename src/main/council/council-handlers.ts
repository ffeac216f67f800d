import { pathExists } from "@main/util/path-exists";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { t } from "@shared/i18n/translate";
import { detectAgents } from "./agent-detection";
import { type CouncilSetting, runArbiter, runConsultants } from "./council-manager";

/** The page never names the folder that the tools run in. */
async function resolveCouncilCwd({ workspaceManager }: WorkspaceContext): Promise<string> {
  const workspace = workspaceManager.getActiveWorkspace();
  if (!workspace) throw new Error(t("errors.workspace.noneActive"));
  if (await pathExists(workspace.path)) return workspace.path;
  return process.env.HOME || process.env.USERPROFILE || process.cwd();
}

export function registerCouncilHandlers(context: WorkspaceContext): void {
  const setting = async (timeoutSeconds: number): Promise<CouncilSetting> => ({
    cwd: await resolveCouncilCwd(context),
    timeoutSeconds,
    onProgress: (progress) => context.broadcast("event:council-progress", progress),
  });

  context.handle("council:detect", async () => ({ agents: await detectAgents() }));
  context.handle("council:run-consultants", async (payload) => ({
    results: await runConsultants(payload, await setting(payload.timeoutSeconds)),
  }));
  context.handle("council:arbiter", async (payload) => ({
    plan: await runArbiter(payload, await setting(payload.timeoutSeconds)),
  }));
}
