import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { transcriptError } from "@shared/subagents/transcript";
import { fetchSubagentTranscript, listSubagents, NOT_SUPPORTED } from "./subagent-transcripts";

/** A request that crosses a change of chat must never reach the new chat's engine. */
function activeTab(workspaceManager: WorkspaceManager, runtimeId: string) {
  const tab = workspaceManager.tabs.active;
  return tab?.id === runtimeId ? tab : undefined;
}

export function registerSubagentHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  handle("subagent:list", (runtimeId) => {
    const tab = activeTab(workspaceManager, runtimeId);
    return tab ? listSubagents(tab) : NOT_SUPPORTED;
  });

  handle("subagent:get-transcript", (runtimeId, ref, cursor) => {
    const engine = activeTab(workspaceManager, runtimeId)?.engine;
    return engine ? fetchSubagentTranscript(engine, ref, cursor) : transcriptError("unavailable");
  });
}
