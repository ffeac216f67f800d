import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

const store = useAppStore.getState;

/** The folder's workspace, new or known, once it is the active one. */
export async function activateFolder(folder: string): Promise<WorkspaceRecord | undefined> {
  const workspace = await store().workspaceWithFolder(folder);
  return workspace && (await store().activateWorkspace(workspace.id)) ? workspace : undefined;
}

/** The same for a folder that the user picks. Rejects when the picker fails. */
export async function activatePickedFolder(): Promise<WorkspaceRecord | undefined> {
  const folder = await oruDesktop.system.openDialog();
  return folder ? activateFolder(folder) : undefined;
}

/** True when the picked folder's home is now shown. */
export async function openLocalFolder(): Promise<boolean> {
  const workspace = await activatePickedFolder();
  return workspace !== undefined && openWorkspaceSection(workspace.id, workspace.name, "home");
}
