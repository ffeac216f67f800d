/*
 * Gathers what one turn of the copilot runs with: engine, folder, provider, model and, when a
 * workspace is shared, access to read it and to save drafts. Setup and credentials are checked
 * before any access is granted, so a turn that fails there leaves no grant behind.
 */
import type { WorkspaceDraftBridge } from "@main/agent-access/workspace-draft-bridge";
import type { WorkspaceReadBridge } from "@main/agent-access/workspace-read-bridge";
import { getOruCliForEngine } from "@main/engine/lookup/oru-cli";
import { loadAppSettings } from "@main/settings/settings-store";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { CopilotFailure } from "./copilot-failure";
import type { TurnOptionsProvider } from "./copilot-runner";
import { copilotModelSettings, copilotSetup } from "./copilot-setup";
import { modelCredentials } from "./model-credentials";

export interface AgentAccess {
  reads: Pick<WorkspaceReadBridge, "grant">;
  drafts: Pick<WorkspaceDraftBridge, "grant">;
}

export const checkSetup = async () => copilotSetup(await getOruCliForEngine("quon"));

/** Lets a turn into the workspace that the user shares, if any. */
export const turnOptions =
  ({ reads, drafts }: AgentAccess): TurnOptionsProvider =>
  async (surface, onRead, onArtifact, hasReadPersonal) => {
    const { error } = await checkSetup();
    if (error) throw new CopilotFailure(error);
    const settings = copilotModelSettings(await loadAppSettings());
    const { sefa } = await modelCredentials.refresh(settings);
    if (sefa === "missing") throw new CopilotFailure("authentication");
    const options = {
      engine: settings.oruEngine,
      cwd: getGuiDataPath("sefa-workspace"),
      provider: settings.defaultProvider,
      model: settings.defaultModel,
    };
    const workspaceId = surface?.workspaceId;
    if (!workspaceId) return options;

    // Whatever goes wrong here reaches the caller as "access", while a failed draft grant is
    // passed on unchanged.
    const readAccess = await reads.grant(workspaceId, onRead).catch(() => {
      throw new CopilotFailure("access");
    });
    try {
      const draftAccess = await drafts.grant(workspaceId, onArtifact, hasReadPersonal, onRead);
      return { ...options, readAccess, draftAccess };
    } catch (error) {
      // The read grant is already live, but the caller won't receive it and so couldn't revoke it.
      readAccess.revoke();
      throw error;
    }
  };
