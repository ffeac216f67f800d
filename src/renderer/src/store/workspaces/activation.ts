import { isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { reportFailure } from "../chat/system-lines";
import { JOINED_TURN } from "../chat/turn-state";
import { engineFields, STOPPED_ENGINE } from "../engine/engine-fields";
import { redeliverHeldDialog } from "../engine/extension-ui-slice";
import { projectFocus } from "../interface/project-focus";
import { beginChatChange, watchChat } from "../overtaken";
import { scheduleSessionListRefresh } from "../sessions/session-list-slice";
import { clearShownSession } from "../sessions/shown-session";
import { hasRuleEdits } from "../settings/settings-slice";
import type { Store } from "../store";

export interface ActivationOptions {
  /** The caller has already asked about unsaved editor changes. */
  skipDirtyConfirm?: boolean;
  /** The caller opens a session itself right afterwards. */
  awaitingSession?: boolean;
  /** The caller turns to another view right afterwards: the composer would take the focus along as it goes. */
  leavingChat?: boolean;
  /** The user looks from project to project, and goes on in the shell if they typed there last. */
  staysInShell?: boolean;
}

export async function activateWorkspace(
  store: Store,
  id: string,
  options: ActivationOptions = {},
): Promise<boolean> {
  const { get, memory } = store;
  const hasEdits = get().editorDirty || hasRuleEdits(get());
  const mustAsk = hasEdits && !options.skipDirtyConfirm && get().activeWorkspace?.id !== id;
  if (mustAsk && !(await get().confirmDiscardEditorChanges())) return false;
  const isLatest = memory.activationRequests.begin();
  try {
    return await memory.workspaceActivations(async () => {
      // Of those asked for while another is made, only the last is; but one that leads to a session has a purpose.
      if (!isLatest() && !options.awaitingSession) return false;
      await enterWorkspace(store, id, options);
      return true;
    });
  } catch (error) {
    reportFailure(store, "store.messages.switchWorkspaceError", error);
    return false;
  }
}

/** Makes the workspace active, and lets no other become so until the action is done. */
export function inWorkspace<Result>(
  store: Store,
  id: string,
  options: ActivationOptions,
  action: () => Result | Promise<Result>,
): Promise<Result> {
  return store.memory.workspaceActivations(async () => {
    await enterWorkspace(store, id, options);
    return action();
  });
}

export async function inShownWorkspace<Reply>(
  { get, memory }: Store,
  call: () => Promise<Reply>,
): Promise<Reply | undefined> {
  const workspaceId = get().activeWorkspace?.id;
  // Only the call waits its turn: its reply may take long, and holds up no change of workspace.
  const made = await memory.workspaceActivations(() => ({
    reply: get().activeWorkspace?.id === workspaceId ? call() : undefined,
  }));
  return made.reply;
}

async function enterWorkspace(store: Store, id: string, options: ActivationOptions): Promise<void> {
  const { bridge, get, set } = store;
  if (get().activeWorkspace?.id === id) return;
  // At once: the host takes a moment, and the next words are meant for the project that comes.
  if (!options.staysInShell) set({ typesInShell: false });
  showWorkspace(store, await bridge.workspace.setActive(id), options);
}

function showWorkspace(
  store: Store,
  workspace: WorkspaceRecord,
  { awaitingSession = false, leavingChat = false }: ActivationOptions,
): void {
  const { get, set } = store;
  leaveWorkspace(store);
  const { workspaces, sessionRuntimes } = get();
  const live = liveRuntimeOf(sessionRuntimes, workspace.id);
  const index = workspaces.findIndex(({ id }) => id === workspace.id);
  set({
    workspaces: index < 0 ? [...workspaces, workspace] : workspaces.with(index, workspace),
    activeWorkspace: workspace,
    ...(live ? engineFields(live) : STOPPED_ENGINE),
    sessionLoading: live !== undefined || awaitingSession,
  });
  redeliverHeldDialog(store);
  scheduleSessionListRefresh(store);

  if (awaitingSession) return;
  // Asked for now, so that it lapses when the user turns to something else while the session loads.
  if (!leavingChat) set(projectFocus(get()));
  if (live && isMidTurn(live)) set(JOINED_TURN);
  if (live) return void get().reloadActiveSession({ refreshList: false });
  void get().openLastSession();
}

/** A running runtime that is not the active one doesn't count: it would not get the workspace's prompts. */
function liveRuntimeOf(runtimes: Record<string, SessionRuntimeInfo>, workspaceId: string) {
  return Object.values(runtimes).find(
    (runtime) => runtime.workspaceId === workspaceId && runtime.active && runtime.status === "running",
  );
}

/** Follows a change of the active workspace that the host made by itself, while creating or removing one. */
export async function adoptMainSideActivation(store: Store, previousId: string | undefined): Promise<void> {
  const { get, set } = store;
  const activeId = get().activeWorkspace?.id;
  if (activeId === previousId) return;
  leaveWorkspace(store);
  set({
    ...STOPPED_ENGINE,
    activeSessionRuntimeId: null,
    sessionLoading: false,
    timelineEvents: [],
    typesInShell: false,
  });
  redeliverHeldDialog(store);
  if (!activeId || !previousId) return;

  const isCurrent = watchChat(store);
  if (!(await get().openLastSession()) && isCurrent()) void get().startOru();
}

function leaveWorkspace(store: Store): void {
  beginChatChange(store);
  clearShownSession(store);
  store.get().setPermissionRulesDraft("workspace", null);
  store.set({ previewTarget: null, editorDirty: false });
}
