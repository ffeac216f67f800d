import { useCopilotStore } from "@renderer/content/copilot-store";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { NAVIGATION_VIEWS, type NavigationTarget } from "@shared/assistant/copilot-navigation";

/** Differs as soon as the user has moved on, which withdraws whatever was asked before. */
export function navigationContext(): string {
  const { currentView, activeWorkspace, workflowPanelOpen } = useAppStore.getState();
  const { target, displayed } = useContentNavigation.getState();
  const { sharing } = useCopilotStore.getState();
  return JSON.stringify([currentView, activeWorkspace?.id, workflowPanelOpen, target, displayed, sharing]);
}

/** Hears of every change of the stores that the context is made of. */
export function onPlaceChange(listener: () => void): () => void {
  const undos = [useAppStore, useContentNavigation, useCopilotStore].map((store) =>
    store.subscribe(() => listener()),
  );
  return () => {
    for (const undo of undos) undo();
  };
}

/** Where the user is, if Sefa could bring them back there. */
export function currentTarget(): NavigationTarget | null {
  const { currentView } = useAppStore.getState();
  const { displayed } = useContentNavigation.getState();
  if (currentView === "project" && displayed) {
    const { workspaceId, pageId, revision } = displayed;
    return { kind: "page", workspaceId, pageId, revision };
  }
  const view = NAVIGATION_VIEWS.find((known) => known === currentView);
  return view ? { kind: "view", view } : null;
}

/** Whose pages may be offered. */
export function currentWorkspaceId(): string | null {
  const { currentView, activeWorkspace } = useAppStore.getState();
  const visited = currentView === "project" ? useContentNavigation.getState().target?.workspaceId : undefined;
  return visited ?? activeWorkspace?.id ?? null;
}
