import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { addSystemLine, reportFailure } from "../chat/system-lines";
import type { Store } from "../store";
import { adoptMainSideActivation } from "./activation";

function findByFolder({ get }: Store, folder: string): WorkspaceRecord | undefined {
  return get().workspaces.find(({ path }) => pathsEqual(path, folder));
}

export async function createWorkspace(store: Store, name: string, folder: string): Promise<void> {
  const { bridge, get } = store;
  const existing = findByFolder(store, folder);
  if (existing) {
    await get().activateWorkspace(existing.id);
    return;
  }
  const previousId = get().activeWorkspace?.id;
  try {
    await bridge.workspace.create(name, folder);
    await get().loadWorkspaces();
    await adoptMainSideActivation(store, previousId);
  } catch (error) {
    reportFailure(store, "store.messages.createWorkspaceError", error);
  }
}

/** The folder's workspace, made under the given name if there is none; undefined when that failed. */
export async function workspaceWithFolder(store: Store, folder: string, name: string) {
  if (!findByFolder(store, folder)) await createWorkspace(store, name, folder);
  return findByFolder(store, folder);
}

export async function openFolderAsWorkspace(store: Store, folder: string): Promise<boolean> {
  const { bridge, get } = store;
  if (!folder) return false;
  try {
    const { isDirectory } = await bridge.system.pathKind(folder);
    if (!isDirectory) {
      addSystemLine(store, t("store.messages.notAFolder", { path: folder }));
      get().setCurrentView("chat");
      return false;
    }

    const activeFolder = get().activeWorkspace?.path;
    if (activeFolder && pathsEqual(activeFolder, folder)) {
      get().setCurrentView("chat");
      await get().startOru();
      return true;
    }

    const workspace = await workspaceWithFolder(store, folder, workspaceNameFromFolderPath(folder));
    const activated = workspace !== undefined && (await get().activateWorkspace(workspace.id));
    if (activated) get().setCurrentView("chat");
    return activated;
  } catch (error) {
    reportFailure(store, "store.messages.openFolderError", error);
    return false;
  }
}
