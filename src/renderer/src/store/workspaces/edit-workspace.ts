/*
 * Renames a workspace or points it at another folder. Either change goes to the host first, and
 * the store then takes over the workspaces as the host lists them. A folder change needs the
 * user's consent beforehand, and touches the preview and the engine afterwards only if that
 * workspace is still the active one. A failed move is reported in the chat, while a failed rename
 * call rejects to the caller.
 */
import { joinWorkspacePath } from "@renderer/util/workspace-path";
import { t } from "@shared/i18n/translate";
import { MAX_WORKSPACE_NAME_LENGTH } from "@shared/workspaces/workspace";
import { reportFailure } from "../chat/system-lines";
import type { PreviewTarget } from "../interface/preview-slice";
import type { Store } from "../store";

export async function renameWorkspace(
  { bridge, get, set }: Store,
  id: string,
  typed: string,
): Promise<boolean> {
  const name = typed.trim();
  // A name of spaces only is refused, while one of exactly the maximum length passes.
  if (!name || name.length > MAX_WORKSPACE_NAME_LENGTH) return false;
  await bridge.workspace.rename(id, name);
  const workspaces = await bridge.workspace.list();
  // The list read back decides: a name that the host didn't take over as typed counts as a
  // failure.
  if (workspaces.find((workspace) => workspace.id === id)?.name !== name) return false;

  const active = get().activeWorkspace;
  set({ workspaces, activeWorkspace: workspaces.find((workspace) => workspace.id === active?.id) ?? active });
  // Its rows show project names.
  await get().refreshSessionList();
  return true;
}

/** The open file's new place when its project was moved. Its unsaved edits, which the host keeps, go along. */
async function movedPreview({ bridge, get }: Store, folder: string): Promise<PreviewTarget | null> {
  const { editorDirty, previewTarget: shown } = get();
  if (!editorDirty || !shown) return null;
  const path = joinWorkspacePath(folder, shown.relativePath);
  const [before, now] = await Promise.all([shown.path, path].map((place) => bridge.system.pathKind(place)));
  // For src/a.ts and the folder /new, /new/src/a.ts must exist and the old path must be gone. If
  // both exist, nothing shows that the file was moved, so its edits are asked about.
  return now?.exists && !before?.exists ? { ...shown, path } : null;
}

export async function changeWorkspaceFolder(store: Store, id: string, folder: string): Promise<void> {
  const { bridge, get, set } = store;
  // Evaluated anew after each wait, as the user can switch workspaces meanwhile.
  const isActive = () => get().activeWorkspace?.id === id;
  if (!(await get().confirmSessionChange("changeFolder", id))) return;
  const moved = isActive() ? await movedPreview(store, folder) : null;
  // Edits that move along need no question, which leaves the rule edits.
  const mayLeave = moved ? get().confirmDiscardRuleEdits : get().confirmDiscardEditorChanges;
  if (isActive() && !(await mayLeave())) return;
  // False for a workspace in the background, so neither engine branch below runs.
  const engineBefore = isActive() && get().oruStatus;
  try {
    await bridge.workspace.changePath(id, folder);
    await get().loadWorkspaces();
    // Its conversations have come along.
    void get().refreshSessionList();
    if (!isActive()) return;
    set({ previewTarget: moved, editorDirty: false });
    if (engineBefore === "running") await get().restartOru("this");
    // It probably failed for want of the folder.
    else if (engineBefore === "error") await get().startOru();
  } catch (error) {
    reportFolderFailure(store, error);
  }
}

export async function chooseWorkspaceFolder(store: Store, id: string): Promise<void> {
  const { bridge, get } = store;
  try {
    const folder = await bridge.system.openDialog({ title: t("dialogs.openFolder.title") });
    if (folder) await get().changeWorkspaceFolder(id, folder);
  } catch (error) {
    reportFolderFailure(store, error);
  }
}

/** The sidebar, where this is asked for, stands beside every view. */
function reportFolderFailure(store: Store, error: unknown): void {
  reportFailure(store, "store.messages.changeFolderError", error);
  store.get().setCurrentView("chat");
}
