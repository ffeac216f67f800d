import { pathExists } from "@main/util/path-exists";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { t } from "@shared/i18n/translate";
import { detectAgents } from "./agent-detection";
import { type CouncilSetting, runArbiter, runConsultants } from "./council-manager";

/** The page never names the folder that the tools run in. */
async function resolveCouncilCwd({ registry }: WorkspaceManager, workspaceId?: string): Promise<string> {
  const workspace = registry.find(workspaceId ?? registry.activeId);
  if (!workspace) throw new Error(t("errors.workspace.noneActive"));
  if (await pathExists(workspace.path)) return workspace.path;
  return process.env.HOME || process.env.USERPROFILE || process.cwd();
}

export function registerCouncilHandlers(context: WorkspaceContext): void {
  let cancellation = new AbortController();

  async function setting(timeoutSeconds: number, workspaceId?: string): Promise<CouncilSetting> {
    const { signal } = cancellation;
    return {
      cwd: await resolveCouncilCwd(context.workspaceManager, workspaceId),
      timeoutSeconds,
      signal,
      onProgress: (progress) => context.broadcast("event:council-progress", progress),
    };
  }

  context.handle("council:detect", async () => ({ agents: await detectAgents() }));
  context.handle("council:run-consultants", async (payload) => ({
    results: await runConsultants(payload, await setting(payload.timeoutSeconds, payload.workspaceId)),
  }));
  context.handle("council:arbiter", async (payload) => ({
    plan: await runArbiter(payload, await setting(payload.timeoutSeconds, payload.workspaceId)),
  }));
  context.handle("council:cancel", () => {
    cancellation.abort();
    cancellation = new AbortController();
  });
}
