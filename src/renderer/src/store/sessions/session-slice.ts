import type { SessionState, SessionStats } from "@shared/engine/rpc";
import type { SessionSummary } from "@shared/sessions/types";
import { createStaleGuard } from "@shared/util/stale-guard";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { duringChatChange, watchGeneration, watchRuntime } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { closeSessionTab } from "./close-session-tab";
import { confirmSessionChange, type SessionChange } from "./confirm-session-change";
import { reloadActiveSession } from "./history-load";
import { avoidLastSession, createNewSession, launchTask, type TaskRequest } from "./new-session";
import { handleSessionRuntime, leaveTurnThatNeverRan } from "./runtime-snapshots";
import { continueStoredConversation, type StoredConversation } from "./stored-conversation";
import { openLastSession, openSessionItem, switchSession } from "./switch-session";

/** The open session tabs and the one on view. No action rejects: a failure becomes a line of the chat, or nothing. */
export interface SessionSlice {
  /** Every open runtime of every workspace, in the order of their first arrival. */
  sessionRuntimes: Record<string, SessionRuntimeInfo>;
  activeSessionRuntimeId: string | null;
  sessionState: SessionState | null;
  sessionStats: SessionStats | null;
  /** A session is being activated, or its history loaded. */
  sessionLoading: boolean;
  storedConversation: StoredConversation | null;

  /**
   * Asks only where it would cut off work: that of the session on view, or of all sessions of the workspace named.
   * True to go ahead.
   */
  confirmSessionChange(change: SessionChange, workspaceId?: string): Promise<boolean>;
  createNewSession(): Promise<void>;
  /** True when the task was started. */
  launchTask(task: TaskRequest): Promise<boolean>;
  closeSessionTab(runtimeId: string): Promise<void>;
  switchSession(path: string, projectFolder?: string): Promise<void>;
  /** Leaves the view as it is. True when a session was opened. */
  openLastSession(): Promise<boolean>;
  avoidLastSession(): Promise<void>;
  /** Opens a row of the session list, in its own workspace. Without its folder, it is only shown to be read. */
  openSessionItem(entry: SessionSummary): Promise<void>;
  /** In a folder that the user picks. */
  continueStoredConversation(): Promise<void>;
  closeStoredConversation(): void;
  reloadActiveSession(options?: { refreshList?: boolean }): Promise<void>;
  refreshSessionState(): Promise<void>;
  refreshSessionStats(): Promise<void>;
  handleSessionRuntime(runtime: SessionRuntimeInfo): void;
}

export const createSessionSlice = (store: Store): SessionSlice => {
  const { bridge, get, set } = store;
  const stateRequests = createStaleGuard();
  return {
    sessionRuntimes: {},
    activeSessionRuntimeId: null,
    sessionState: null,
    sessionStats: null,
    sessionLoading: false,
    storedConversation: null,

    confirmSessionChange: (change, workspaceId) => confirmSessionChange(store, change, workspaceId),
    createNewSession: () => duringChatChange(store, createNewSession(store)),
    launchTask: (task) => launchTask(store, task),
    closeSessionTab: (runtimeId) => closeSessionTab(store, runtimeId),
    switchSession: (path, projectFolder) =>
      duringChatChange(store, switchSession(store, path, projectFolder)),
    openLastSession: () => openLastSession(store),
    avoidLastSession: () => avoidLastSession(store),
    openSessionItem: (entry) => openSessionItem(store, entry),
    continueStoredConversation: () => continueStoredConversation(store),
    closeStoredConversation: () => set({ storedConversation: null }),
    reloadActiveSession: (options) => reloadActiveSession(store, options),
    handleSessionRuntime: (runtime) => handleSessionRuntime(store, runtime),

    async refreshSessionState() {
      const isLatest = stateRequests.begin();
      const isCurrent = watchRuntime(store);
      const reply = await quietly(bridge.session.getState());
      if (!reply?.success || !reply.data || !isLatest() || !isCurrent()) return;
      set({ sessionState: reply.data });
      leaveTurnThatNeverRan(store);
      void get().refreshSubagentTasks();
    },

    async refreshSessionStats() {
      const isCurrent = watchGeneration(store);
      const reply = await quietly(bridge.session.getStats());
      if (reply?.success && reply.data && isCurrent()) set({ sessionStats: reply.data });
    },
  };
};
