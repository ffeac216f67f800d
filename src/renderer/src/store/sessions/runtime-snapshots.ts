import { without } from "@shared/util/records";
import { isLiveRuntime, isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { AppState } from "../app-state";
import { followMessages, hasTurnAhead } from "../chat/owned-messages";
import { addSystemLine, engineErrorText } from "../chat/system-lines";
import { CLOSED_TURN, JOINED_TURN } from "../chat/turn-state";
import { engineFields } from "../engine/engine-fields";
import { closeInterruptedTurn } from "../events/interrupted-turn";
import { isSwitchPending } from "../overtaken";
import type { Store } from "../store";
import { enqueueAttachBackfill } from "./history-load";
import { scheduleSessionListRefresh } from "./session-list-slice";
import { sessionTabs } from "./session-tabs";
import { clearShownSession } from "./shown-session";

export function handleSessionRuntime(store: Store, runtime: SessionRuntimeInfo): void {
  if (runtime.closed) forgetRuntime(store, runtime.runtimeId);
  else if (runtime.active) showActiveRuntime(store, runtime);
  else storeBackgroundRuntime(store, runtime);
  followMessages(store, runtime);
}

function storeBackgroundRuntime(store: Store, runtime: SessionRuntimeInfo): void {
  const { get, set } = store;
  const { sessionRuntimes, activeSessionRuntimeId } = get();
  // A conversation that the user left while its engine started gets into the list only now.
  if (runtime.activity !== (sessionRuntimes[runtime.runtimeId]?.activity ?? null))
    scheduleSessionListRefresh(store);
  set({
    sessionRuntimes: { ...sessionRuntimes, [runtime.runtimeId]: runtime },
    ...(activeSessionRuntimeId === runtime.runtimeId && { activeSessionRuntimeId: null }),
  });
}

function showActiveRuntime(store: Store, runtime: SessionRuntimeInfo): void {
  const { get, set } = store;
  const before = get();
  set({
    sessionRuntimes: { ...before.sessionRuntimes, [runtime.runtimeId]: runtime },
    activeSessionRuntimeId: runtime.runtimeId,
    ...engineFields(runtime),
    // The runtime that a switch opens is announced before its engine starts.
    ...(!isLiveRuntime(runtime) && !isSwitchPending(store) && { sessionLoading: false }),
  });
  if (runtime.workspaceId === get().activeWorkspace?.id) followTurn(store, runtime, before);
  if (runtime.status === "running") followRunningEngine(store, runtime, before);
  if (runtime.status === "error" && !isSwitchPending(store)) void get().reloadActiveSession();
}

export function forgetRuntime(store: Store, runtimeId: string): void {
  const { get, set } = store;
  const { activeSessionRuntimeId, activeWorkspace } = get();
  const sessionRuntimes = without(get().sessionRuntimes, runtimeId);
  set({ sessionRuntimes });
  if (activeSessionRuntimeId !== runtimeId) return;

  // At once: the tab that takes over speaks long before the closed engine has ended.
  const hasSuccessor = sessionTabs(sessionRuntimes, activeWorkspace?.id ?? "").length > 0;
  set({ activeSessionRuntimeId: null, sessionLoading: hasSuccessor });
  clearShownSession(store);
}

function followTurn(store: Store, runtime: SessionRuntimeInfo, before: AppState): void {
  const { isStreaming, reattachedMidTurn, sessionLoading } = store.get();
  const wasShown = before.activeSessionRuntimeId === runtime.runtimeId;
  const earlier = before.sessionRuntimes[runtime.runtimeId];

  if (!isLiveRuntime(runtime)) {
    closeInterruptedTurn(store);
    const { crashReport } = runtime;
    if (earlier && crashReport !== undefined && earlier.crashReport === undefined)
      addSystemLine(store, engineErrorText(crashReport));
  } else if (isMidTurn(runtime) || hasTurnAhead(runtime)) {
    if (isStreaming || (sessionLoading && !wasShown)) return;
    store.set(JOINED_TURN);
    if (runtime.activity === "needs-approval") void store.get().refreshSessionState();
  } else if (reattachedMidTurn) {
    store.set(CLOSED_TURN);
    void enqueueAttachBackfill(store);
  } else if (runtime.promptRefusal !== undefined && runtime.promptRefusal !== earlier?.promptRefusal) {
    void enqueueAttachBackfill(store);
  }
}

/**
 * A dialog that no turn raised, an extension command's for example, leaves its runtime at "needs-approval" too,
 * and no event would ever end the turn joined for it. Only the engine's state tells the two apart.
 */
export function leaveTurnThatNeverRan({ get, set }: Store): void {
  const { reattachedMidTurn, sessionState, sessionRuntimes, activeSessionRuntimeId } = get();
  const activity = activeSessionRuntimeId && sessionRuntimes[activeSessionRuntimeId]?.activity;
  if (reattachedMidTurn && activity === "needs-approval" && sessionState?.isStreaming === false)
    set(CLOSED_TURN);
}

function followRunningEngine(store: Store, runtime: SessionRuntimeInfo, before: AppState): void {
  const { get, memory } = store;
  const { runtimeId, sessionPath } = runtime;
  // This is how a freshly activated, started, forked or cloned session fills the chat.
  const shownFiles = [get().sessionState?.sessionFile, memory.loadedFile];
  const showsAnotherFile = sessionPath !== null && !shownFiles.includes(sessionPath);
  const loadsAnyway = isSwitchPending(store) || memory.historyLoad?.runtimeId === runtimeId;
  if (showsAnotherFile && !loadsAnyway) void get().reloadActiveSession({ refreshList: false });

  const cameIntoView = before.activeSessionRuntimeId !== runtimeId;
  // A switch between two running engines sends no status event.
  if (cameIntoView) {
    void get().loadCommands();
    void get().loadSkills();
  }
  if (cameIntoView || before.sessionRuntimes[runtimeId]?.status !== "running") {
    void get().maybeWarnWorkspacePermissionRules();
  }
}
