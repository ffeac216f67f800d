import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

/** The workspace of a folder that the user picks, once it is the active one. Rejects when the picker fails. */
export async function activatePickedFolder(): Promise<WorkspaceRecord | undefined> {
  const folder = await oruDesktop.system.openDialog();
  return folder ? useAppStore.getState().activateFolder(folder) : undefined;
}

/** True when the picked folder's home is now shown. */
export async function openLocalFolder(): Promise<boolean> {
  const workspace = await activatePickedFolder();
  return workspace !== undefined && openWorkspaceSection(workspace.id, workspace.name, "home");
}
