import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

/**
 * The workspace of a folder that the user picks, once it is the active one. Rejects when the picker fails, and when the
 * folder can't be made a workspace: the chat, which says why, may not be in sight.
 */
export async function activatePickedFolder(): Promise<WorkspaceRecord | undefined> {
  const folder = await oruDesktop.system.openDialog();
  if (!folder) return undefined;
  const { workspaceWithFolder, activateWorkspace } = useAppStore.getState();
  const workspace = await workspaceWithFolder(folder);
  if (!workspace) throw new Error(`${folder} could not be made a workspace`);
  return (await activateWorkspace(workspace.id)) ? workspace : undefined;
}

/** True when the picked folder's home is now shown. */
export async function openLocalFolder(): Promise<boolean> {
  const workspace = await activatePickedFolder();
  return workspace !== undefined && openWorkspaceSection(workspace.id, workspace.name, "home");
}
