import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { activatePickedFolder } from "@renderer/workspaces/open-local-folder";

/** Without a target, the hub opens the active workspace's home. */
function showActiveWorkspace(): void {
  useContentNavigation.getState().clear();
  useAppStore.getState().setCurrentView("project");
}

/** Rejects when the picker fails, or the folder can't be added. */
export async function addProject(): Promise<void> {
  if (await activatePickedFolder()) showActiveWorkspace();
}

export async function openWorkspace(id: string): Promise<void> {
  if (await useAppStore.getState().activateWorkspace(id)) showActiveWorkspace();
}
