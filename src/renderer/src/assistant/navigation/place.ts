import { useCopilotStore } from "@renderer/content/copilot-store";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { useAppStore } from "@renderer/store/app-store";
import { NAVIGATION_VIEWS, type NavigationTarget } from "@shared/assistant/copilot-navigation";

/** Differs as soon as the user has moved on, which withdraws whatever was asked before. */
export function navigationContext(): string {
  const { currentView, activeWorkspace, workflowPanelOpen } = useAppStore.getState();
  const { target, displayed } = useContentNavigation.getState();
  const { sharing } = useCopilotStore.getState();
  // Whoever saves the page, the user stays on it.
  const page = displayed && [displayed.workspaceId, displayed.pageId];
  return JSON.stringify([currentView, activeWorkspace?.id, workflowPanelOpen, target, page, sharing]);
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

/** Where the user is. */
export interface UserPlace {
  /** As Sefa may be told of it; null when she couldn't bring them back there. */
  target: NavigationTarget | null;
  /** What of the workspace they see. The host knows of its pages only, and this may be a trip. */
  visit: ContentNavigationTarget | null;
}

export function currentPlace(): UserPlace {
  const { currentView } = useAppStore.getState();
  const { displayed, target } = useContentNavigation.getState();
  const visit = currentView === "project" ? target : null;
  if (currentView === "project" && displayed) {
    const { workspaceId, pageId, revision } = displayed;
    return { target: { kind: "page", workspaceId, pageId, revision }, visit };
  }
  const view = NAVIGATION_VIEWS.find((known) => known === currentView);
  return { target: view ? { kind: "view", view } : null, visit };
}

/** What leads back there. A page that is shown as part of a trip doesn't: the trip does. */
export const wayBack = ({ target, visit }: UserPlace): NavigationTarget | null =>
  visit && visit.section !== "pages" ? { kind: "view", view: "project" } : target;

/** Whose pages may be offered. */
export function currentWorkspaceId(): string | null {
  const { currentView, activeWorkspace } = useAppStore.getState();
  const visited = currentView === "project" ? useContentNavigation.getState().target?.workspaceId : undefined;
  return visited ?? activeWorkspace?.id ?? null;
}
