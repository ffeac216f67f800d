import { pathExists } from "@main/util/path-exists";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { t } from "@shared/i18n/translate";
import { detectAgents } from "./agent-detection";
import { type CouncilSetting, runArbiter, runConsultants } from "./council-manager";

/** The page never names the folder that the tools run in. */
async function resolveCouncilCwd(
  { workspaceManager }: WorkspaceContext,
  workspaceId?: string,
): Promise<string> {
  const workspace =
    workspaceId === undefined
      ? workspaceManager.getActiveWorkspace()
      : workspaceManager.getWorkspace(workspaceId);
  if (!workspace) throw new Error(t("errors.workspace.noneActive"));
  if (await pathExists(workspace.path)) return workspace.path;
  return process.env.HOME || process.env.USERPROFILE || process.cwd();
}

export function registerCouncilHandlers(context: WorkspaceContext): void {
  const setting = async (payload: {
    timeoutSeconds: number;
    workspaceId?: string | undefined;
  }): Promise<CouncilSetting> => ({
    cwd: await resolveCouncilCwd(context, payload.workspaceId),
    timeoutSeconds: payload.timeoutSeconds,
    onProgress: (progress) => context.broadcast("event:council-progress", progress),
  });

  context.handle("council:detect", async () => ({ agents: await detectAgents() }));
  context.handle("council:run-consultants", async (payload) => ({
    results: await runConsultants(payload, await setting(payload)),
  }));
  context.handle("council:arbiter", async (payload) => ({
    plan: await runArbiter(payload, await setting(payload)),
  }));
}
