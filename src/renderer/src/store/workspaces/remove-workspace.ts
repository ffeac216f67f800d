import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { hasPageDrafts } from "@renderer/util/unsaved-text";
import { type TextKey, t } from "@shared/i18n/translate";
import { isWorking } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import type { AppState } from "../app-state";
import { EMPTY_COMPOSER_DRAFT } from "../chat/composer-drafts";
import { reportFailure } from "../chat/system-lines";
import { isCouncilBusy } from "../council/council-run";
import type { ConfirmOptions } from "../interface/confirm-slice";
import type { Store } from "../store";
import { adoptMainSideActivation } from "./activation";

export async function removeWorkspace(store: Store, id: string): Promise<void> {
  const { bridge, get } = store;
  const workspace = get().workspaces.find((known) => known.id === id);
  const question = removalQuestion(workspace, workspace?.name ?? id);
  const message = [question.message, ...losses(get(), id), ...pagesLost(workspace)].join(" ");
  if (!(await get().requestConfirm({ ...question, message }))) return;
  if (get().activeWorkspace?.id === id && !(await get().confirmDiscardEditorChanges())) return;

  const previousId = get().activeWorkspace?.id;
  try {
    const { preservedWorktreePaths = [] } = await bridge.workspace.remove(id);
    await get().loadWorkspaces();
    const { target, clear } = useContentNavigation.getState();
    if (target?.workspaceId === id) clear();
    leaveCouncil(store, id);
    get().takeReturnedDraft(id);
    get().saveComposerDraft(id, EMPTY_COMPOSER_DRAFT);
    get().setTerminalMaximized(id, false);
    await adoptMainSideActivation(store, previousId);
    if (preservedWorktreePaths.length > 0) {
      get().addNotice(
        t("store.messages.tabClosedWorktreePreserved", { path: preservedWorktreePaths.join(", ") }),
      );
    }
  } catch (error) {
    reportFailure(store, "store.messages.removeWorkspaceError", error);
  }
}

/** A plan that waits is back when the folder is opened again. */
function leaveCouncil({ get, set }: Store, id: string): void {
  const { councilRun, cancelCouncil } = get();
  if (councilRun?.workspaceId !== id) return;
  if (isCouncilBusy(councilRun)) cancelCouncil();
  else set({ councilRun: null });
}

/** What ends with the workspace and is in no file of it. */
function losses({ sessionRuntimes, composerDrafts, returnedDrafts }: AppState, id: string): string[] {
  const tabs = Object.values(sessionRuntimes).filter(({ workspaceId }) => workspaceId === id);
  const holdsMessage = composerDrafts[id] ?? returnedDrafts[id] ?? tabs.some(({ messages }) => messages);
  return [
    ...(tabs.some(isWorking) ? [t("store.confirm.removalStopsWork")] : []),
    ...(holdsMessage ? [t("store.confirm.removalDropsDraft")] : []),
  ];
}

/** Any other folder gets its id back when it is opened again, and with that the drafts of its pages. */
function pagesLost(workspace: WorkspaceRecord | undefined): string[] {
  if (!workspace || !hasPageDrafts(workspace.id)) return [];
  const { kind, managed, linkedTask } = workspace;
  if (linkedTask?.mode === "inPlace") return [t("store.confirm.removalDropsPageDrafts")];
  const mayBeRemoved = linkedTask || (kind === "worktree" && managed !== false);
  return mayBeRemoved ? [t("store.confirm.removalDropsPages")] : [];
}

function removalQuestion(workspace: WorkspaceRecord | undefined, name: string): ConfirmOptions {
  const tabMessage = workspace && closeTabMessageKey(workspace);
  return {
    title: t(workspace ? removalLabel(workspace) : "store.confirm.removeWorkspaceTitle"),
    message: t(tabMessage ?? "store.confirm.removeWorkspaceMessage", { name }),
    confirmLabel: t(tabMessage ? "store.confirm.closeTabLabel" : "common.remove"),
    cancelLabel: t("common.cancel"),
    danger: true,
  };
}

export const removalLabel = (workspace: WorkspaceRecord): TextKey =>
  closeTabMessageKey(workspace) ? "store.confirm.closeTabLabel" : "store.confirm.removeWorkspaceTitle";

/** Undefined for a workspace that is no tab of another. */
function closeTabMessageKey({ kind, linkedTask, managed }: WorkspaceRecord): TextKey | undefined {
  if (linkedTask?.mode === "isolated") return "store.confirm.closeIsolatedLinkedTaskMessage";
  if (linkedTask) return "store.confirm.closeInPlaceLinkedTaskMessage";
  if (kind !== "worktree") return undefined;
  return managed === false
    ? "store.confirm.closeUnmanagedWorktreeMessage"
    : "store.confirm.closeManagedWorktreeMessage";
}
