import { MAX_WORKSPACE_NAME_LENGTH } from "@shared/workspaces/workspace";
import { reportFailure } from "../chat/system-lines";
import type { Store } from "../store";

export async function renameWorkspace(
  { bridge, get, set }: Store,
  id: string,
  typed: string,
): Promise<boolean> {
  const name = typed.trim();
  if (!name || name.length > MAX_WORKSPACE_NAME_LENGTH) return false;
  await bridge.workspace.rename(id, name);
  const workspaces = await bridge.workspace.list();
  if (workspaces.find((workspace) => workspace.id === id)?.name !== name) return false;

  const active = get().activeWorkspace;
  set({ workspaces, activeWorkspace: workspaces.find((workspace) => workspace.id === active?.id) ?? active });
  // Its rows show project names.
  await get().refreshSessionList();
  return true;
}

export async function changeWorkspaceFolder(store: Store, id: string, folder: string): Promise<void> {
  const { bridge, get, set } = store;
  const isActive = () => get().activeWorkspace?.id === id;
  if (isActive()) {
    const agreed =
      (await get().confirmSessionChange("changeFolder")) && (await get().confirmDiscardEditorChanges());
    if (!agreed) return;
  }
  const engineRan = isActive() && get().oruStatus === "running";
  try {
    await bridge.workspace.changePath(id, folder);
    await get().loadWorkspaces();
    if (!isActive()) return;
    set({ previewTarget: null, editorDirty: false });
    if (engineRan) await get().restartOru();
  } catch (error) {
    reportFailure(store, "store.messages.changeFolderError", error);
  }
}
