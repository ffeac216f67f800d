import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import type { SessionSummary } from "@shared/sessions/types";
import { errorMessage } from "@shared/util/errors";
import { isMidTurn } from "@shared/workspaces/session-runtime";
import { showWaiting } from "../chat/owned-messages";
import { JOINED_TURN } from "../chat/turn-state";
import { engineFields } from "../engine/engine-fields";
import { redeliverHeldDialog } from "../engine/extension-ui-slice";
import { beginChatChange, isSwitchPending, type StillCurrent, watchChat } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { workspaceWithFolder } from "../workspaces/open-folder";
import { scheduleSessionListRefresh } from "./session-list-slice";
import {
  awaitsEngine,
  clearShownSession,
  latestSnapshot,
  type RuntimeReply,
  showActivationFailure,
} from "./shown-session";
import { chosenFolderOf, showStoredConversation } from "./stored-conversation";

/** Of the switches asked for within this time, only the last is made. */
const SWITCH_COALESCE_MS = 40;

interface OpenOptions {
  /** Opens the session without bringing the chat forward. */
  keepView?: boolean;
  /** The host's active engine stays the same, so its question need not leave the screen and come back. */
  keepQuestion?: boolean;
}

export async function switchSession(
  store: Store,
  path: string,
  folder?: string,
  options?: OpenOptions,
): Promise<void> {
  const { get, set, memory } = store;
  const { sessionState, sessionLoading, messages } = get();
  const isShown = sessionState?.sessionFile === path && !sessionLoading && messages.length > 0;
  if (isShown && !isSwitchPending(store)) return bringChatForward(store, options);

  const isCurrent = beginChatChange(store);
  // What is typed from now on is for that one.
  if (!options?.keepView) set({ composerFocusRequested: true });
  memory.pendingSwitch = { isCurrent };
  await waitForLaterSwitch(store);
  if (isCurrent()) {
    await memory.switchPipeline(async () => {
      if (isCurrent() && (await activateSession(store, { path, folder, ...options }, isCurrent)))
        bringChatForward(store, options);
    });
  }
  if (isCurrent()) memory.pendingSwitch = null;
}

function waitForLaterSwitch({ memory }: Store): Promise<void> {
  memory.releaseSwitchWait?.();
  return new Promise((resolve) => {
    memory.releaseSwitchWait = resolve;
    setTimeout(resolve, SWITCH_COALESCE_MS);
  });
}

function bringChatForward({ get, set }: Store, { keepView }: OpenOptions = {}): void {
  if (keepView) return;
  get().setCurrentView("chat");
  set({ composerFocusRequested: true });
}

async function activateSession(
  store: Store,
  { path, folder, keepQuestion }: { path: string; folder: string | undefined } & OpenOptions,
  isCurrent: StillCurrent,
) {
  const { bridge, get, set, memory } = store;
  set({ sessionLoading: true, activeSessionRuntimeId: null });
  clearShownSession(store, { keepQuestion });

  const reply: RuntimeReply = await bridge.session.switch(path, folder).catch(async (error) => {
    // The host refuses it too when it is already on its way to a workspace that the user chose meanwhile.
    await memory.workspaceActivations(() => {});
    return { success: false, error: t("store.messages.switchSessionError", { detail: errorMessage(error) }) };
  });
  if (!isCurrent()) return false;
  if ("success" in reply) {
    showActivationFailure(store, reply.error, "store.messages.cannotActivateSession");
    return false;
  }

  // Until the host had switched, the engine left behind could still write to the chat.
  clearShownSession(store, { keepQuestion });
  const runtime = latestSnapshot(store, reply);
  redeliverHeldDialog(store);
  set({
    ...engineFields(runtime),
    ...(isMidTurn(runtime) && JOINED_TURN),
    activeSessionRuntimeId: runtime.runtimeId,
    sessionLoading: awaitsEngine(runtime),
  });
  showWaiting(store);
  void get().reloadActiveSession({ refreshList: false });
  scheduleSessionListRefresh(store);
  return true;
}

/** Behind whatever view the user has chosen, or chooses meanwhile. */
export function openLastSession(store: Store): Promise<boolean> {
  const { get, memory } = store;
  const folder = get().activeWorkspace?.path;
  if (folder === undefined) return Promise.resolve(false);
  const opening = resumeSessionOf(store, folder).finally(() => {
    if (memory.pendingLastSessionOpen === opening) memory.pendingLastSessionOpen = null;
  });
  memory.pendingLastSessionOpen = opening;
  return opening;
}

async function resumeSessionOf(store: Store, folder: string): Promise<boolean> {
  // A notification clicked during start-up has already chosen the session.
  if (isSwitchPending(store)) return true;
  const isCurrent = watchChat(store);
  store.set({ sessionLoading: true });
  const target = await quietly(store.bridge.session.resumeTarget(folder));
  if (!isCurrent()) return false;
  if (target) await switchSession(store, target, folder, { keepView: true, keepQuestion: true });
  else {
    store.set({ sessionLoading: false });
    // The engine of a first conversation may still be starting.
    showWaiting(store);
  }
  return Boolean(target);
}

export async function openSessionItem(store: Store, session: SessionSummary): Promise<void> {
  const { get } = store;
  const { projectPath, projectName } = session;
  const known = knownWorkspaceOf(store, session);
  const folder = known || !projectPath ? undefined : await quietly(store.bridge.system.pathKind(projectPath));
  // Mostly that of a closed task. A project without a folder would be of no use.
  if (folder?.isDirectory === false) {
    const chosen = chosenFolderOf(session);
    // Who chose a wrong one is asked again once that project is removed.
    const place = get().workspaces.find(({ path }) => path === chosen);
    if (!place) return showStoredConversation(store, session);
    return openSessionItem(store, { ...session, projectPath: place.path, projectName: place.name });
  }
  if (!(await get().confirmDiscardRuleEdits())) return;
  const workspace =
    known ?? (projectPath ? await workspaceWithFolder(store, projectPath, projectName) : undefined);
  if (workspace && !(await get().activateWorkspace(workspace.id, { awaitingSession: true }))) return;
  await switchSession(store, session.path, workspace?.path ?? (session.projectPath || undefined));
  // Also after a failure, whose line is in the chat. The workflow navigator would cover it.
  get().setWorkflowPanelOpen(false);
  get().setCurrentView("chat");
}

/** An open session stays where it is: a linked task in place shares its folder with the project's own tab. */
function knownWorkspaceOf({ get }: Store, { path, projectPath }: SessionSummary) {
  const { workspaces, activeWorkspace, sessionRuntimes } = get();
  const holder = Object.values(sessionRuntimes).find(
    ({ sessionPath }) => sessionPath && pathsEqual(sessionPath, path),
  );
  const held = holder && workspaces.find(({ id }) => id === holder.workspaceId);
  if (held || !projectPath) return held;
  if (activeWorkspace && pathsEqual(activeWorkspace.path, projectPath)) return activeWorkspace;
  return workspaces.find((workspace) => pathsEqual(workspace.path, projectPath));
}
