import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { pathsEqual } from "@shared/files/path-compare";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

const store = useAppStore.getState;

/** Lets the user pick a folder and makes its workspace, new or known, the active one. Rejects when the picker fails. */
export async function activatePickedFolder(): Promise<WorkspaceRecord | undefined> {
  const folder = await oruDesktop.system.openDialog();
  if (!folder) return undefined;
  const find = () => store().workspaces.find(({ path }) => pathsEqual(path, folder));
  if (!find()) await store().createWorkspace(workspaceNameFromFolderPath(folder), folder);
  const workspace = find();
  return workspace && (await store().activateWorkspace(workspace.id)) ? workspace : undefined;
}

/** True when the picked folder's home is now shown. */
export async function openLocalFolder(): Promise<boolean> {
  const workspace = await activatePickedFolder();
  return workspace !== undefined && openWorkspaceSection(workspace.id, workspace.name, "home");
}
