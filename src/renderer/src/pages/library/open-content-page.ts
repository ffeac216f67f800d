import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { PageAction } from "@renderer/navigation/navigation-target";
import { useAppStore } from "@renderer/store/app-store";

/** Shows a page in the hub, or without one the pages of the workspace. */
export function openContentPage(
  workspaceId: string,
  workspaceName: string,
  pageId?: string,
  action?: PageAction,
): void {
  const { open, section } = useContentNavigation.getState();
  if (pageId) open(workspaceId, workspaceName, pageId, action);
  else section(workspaceId, workspaceName, "pages");
  useAppStore.getState().setCurrentView("project");
}
