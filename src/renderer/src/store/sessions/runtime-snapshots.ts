import { without } from "@shared/util/records";
import { isLiveRuntime, isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { AppState } from "../app-state";
import { CLOSED_TURN, JOINED_TURN } from "../chat/turn-state";
import { engineFields } from "../engine/engine-fields";
import { closeInterruptedTurn } from "../events/turn-commit";
import type { Store } from "../store";
import { enqueueAttachBackfill } from "./history-load";

export function handleSessionRuntime(store: Store, runtime: SessionRuntimeInfo): void {
  if (runtime.closed) forgetRuntime(store, runtime.runtimeId);
  else if (runtime.active) showActiveRuntime(store, runtime);
  else storeBackgroundRuntime(store, runtime);
}

function storeBackgroundRuntime({ get, set }: Store, runtime: SessionRuntimeInfo): void {
  set({
    sessionRuntimes: { ...get().sessionRuntimes, [runtime.runtimeId]: runtime },
    activeSessionRuntimeId: shownIdUnless(get(), runtime.runtimeId),
  });
}

function showActiveRuntime(store: Store, runtime: SessionRuntimeInfo): void {
  const { get, set } = store;
  const before = get();
  set({
    sessionRuntimes: { ...before.sessionRuntimes, [runtime.runtimeId]: runtime },
    activeSessionRuntimeId: runtime.runtimeId,
    ...engineFields(runtime),
    ...(!isLiveRuntime(runtime) && { sessionLoading: false }),
  });
  if (runtime.workspaceId === get().activeWorkspace?.id) followTurn(store, runtime, before);
  if (runtime.status === "running") followRunningEngine(store, runtime, before);
}

export function forgetRuntime({ get, set }: Store, runtimeId: string): void {
  set({
    sessionRuntimes: without(get().sessionRuntimes, runtimeId),
    activeSessionRuntimeId: shownIdUnless(get(), runtimeId),
  });
}

function shownIdUnless({ activeSessionRuntimeId }: AppState, runtimeId: string): string | null {
  return activeSessionRuntimeId === runtimeId ? null : activeSessionRuntimeId;
}

function followTurn(store: Store, runtime: SessionRuntimeInfo, before: AppState): void {
  const { isStreaming, reattachedMidTurn, sessionLoading } = store.get();
  const wasShown = before.activeSessionRuntimeId === runtime.runtimeId;
  const earlierRefusal = before.sessionRuntimes[runtime.runtimeId]?.promptRefusal;

  if (!isLiveRuntime(runtime)) {
    if (isStreaming) closeInterruptedTurn(store);
  } else if (isMidTurn(runtime)) {
    if (!isStreaming && (!sessionLoading || wasShown)) store.set(JOINED_TURN);
  } else if (reattachedMidTurn) {
    store.set(CLOSED_TURN);
    void enqueueAttachBackfill(store);
  } else if (runtime.promptRefusal !== undefined && runtime.promptRefusal !== earlierRefusal) {
    void enqueueAttachBackfill(store);
  }
}

function followRunningEngine({ get, memory }: Store, runtime: SessionRuntimeInfo, before: AppState): void {
  const { runtimeId, sessionPath } = runtime;
  // This is how a freshly activated, started, forked or cloned session fills the chat.
  const showsAnotherFile = sessionPath !== null && sessionPath !== get().sessionState?.sessionFile;
  const loadsAnyway = memory.pendingSwitches > 0 || memory.historyLoad?.runtimeId === runtimeId;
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
