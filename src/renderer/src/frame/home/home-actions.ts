import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { keepText } from "@renderer/util/unsaved-text";
import { activatePickedFolder } from "@renderer/workspaces/open-local-folder";

/** Which project the request that is being typed here is meant for. */
export const REQUEST_PROJECT_KEY = "oru-desktop.home-request-project";

/** Without a target, the hub opens the active workspace's home. */
function showActiveWorkspace(): void {
  useContentNavigation.getState().clear();
  useAppStore.getState().setCurrentView("project");
}

/** Rejects when the picker fails, or the folder can't be added. */
export async function addProject(): Promise<void> {
  if (!(await activatePickedFolder())) return;
  // A request that is typed already is meant for the new project.
  keepText(REQUEST_PROJECT_KEY, null);
  showActiveWorkspace();
}

export async function openWorkspace(id: string): Promise<void> {
  if (await useAppStore.getState().activateWorkspace(id)) showActiveWorkspace();
}
