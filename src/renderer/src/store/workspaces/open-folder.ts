import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { addSystemLine, reportFailure } from "../chat/system-lines";
import type { Store } from "../store";
import { adoptMainSideActivation } from "./activation";

export async function workspaceWithFolder(
  store: Store,
  folder: string,
  name = workspaceNameFromFolderPath(folder),
): Promise<WorkspaceRecord | undefined> {
  const { bridge, get } = store;
  const find = () => get().workspaces.find(({ path }) => pathsEqual(path, folder));
  const known = find();
  if (known) return known;
  const previousId = get().activeWorkspace?.id;
  try {
    await bridge.workspace.create(name, folder);
    await get().loadWorkspaces();
    await adoptMainSideActivation(store, previousId);
  } catch (error) {
    reportFailure(store, "store.messages.createWorkspaceError", error);
  }
  return find();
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

    const workspace = await workspaceWithFolder(store, folder);
    if (!workspace || !(await get().activateWorkspace(workspace.id))) return false;
    get().showChat();
    return true;
  } catch (error) {
    reportFailure(store, "store.messages.openFolderError", error);
    return false;
  }
}
