import type { AppState } from "../app-state";
import { useAppStore } from "../app-store";
import { isGlobalWorkflowOpen } from "./workflow-slice";

/** The welcome screen is then the whole window: no view, dialog or panel shows. */
export function hasNoWorkspace(state: AppState): boolean {
  return state.workspacesLoaded && state.workspaces.length === 0;
}

export function isChatVisible(state: AppState): boolean {
  return state.currentView === "chat" && !isGlobalWorkflowOpen(state);
}

/** Whether the user sees the place in the content half where they are; it stays theirs behind any other view. */
export function isHubVisible(state: AppState): boolean {
  return state.currentView === "project" && !isGlobalWorkflowOpen(state);
}

/** Whether something on screen shows the workspace's files, so that the host has to watch them. */
export function isFileWatchDemanded(state: AppState): boolean {
  if (isGlobalWorkflowOpen(state)) return false;
  if (state.currentView === "diff") return true;
  return state.currentView === "chat" && (state.chatSidePanel === "files" || state.chatSidePanel === "diff");
}

/** A tab hidden behind another view is never closed unseen. */
export function sessionTabToClose(state: AppState): string | null {
  return isChatVisible(state) ? state.activeSessionRuntimeId : null;
}

export function useGlobalWorkflowOpen(): boolean {
  return useAppStore(isGlobalWorkflowOpen);
}

export function useChatVisible(): boolean {
  return useAppStore(isChatVisible);
}
