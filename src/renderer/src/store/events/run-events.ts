/*
 * Follows an agent run and the engine process through their stages: a run opens with a running
 * timeline entry, and its end commits the turn, marks it closed and brings statistics, session
 * state and list up to date. When the engine itself goes away, the open turn is closed on its
 * behalf.
 */
import type { StatusChangeEvent } from "@shared/engine/events";
import { t } from "@shared/i18n/translate";
import { isLiveRuntime } from "@shared/workspaces/session-runtime";
import { addToTimeline, closeMostRecentRunning } from "../chat/timeline-slice";
import { CLOSED_TURN } from "../chat/turn-state";
import { engineFields } from "../engine/engine-fields";
import { enqueueAttachBackfill } from "../sessions/history-load";
import { isActiveSessionListed, scheduleSessionListRefresh } from "../sessions/session-list-slice";
import type { Store } from "../store";
import { closeInterruptedTurn } from "./interrupted-turn";
import { handleTurnComplete } from "./turn-commit";

export function onAgentStart(store: Store): void {
  const { memory } = store;
  memory.agentRunStarts++;
  store.set({ isStreaming: true, reattachedMidTurn: false });
  // A session missing from the list gets there only through a refresh; one already listed needs
  // none yet.
  if (!isActiveSessionListed(store.get())) void refreshStateThenList(store);
  addToTimeline(store, {
    type: "system",
    kind: "agent-run",
    title: t("timeline.agentStarted"),
    status: "running",
  });
}

export function onAgentEnd(store: Store): void {
  const { get, set } = store;
  // Read before the turn is closed, because the steps below may reset the flag. It decides whether
  // the history must be fetched to fill in what was missed.
  const missedItsStart = get().reattachedMidTurn;
  handleTurnComplete(store, undefined, true);
  set(CLOSED_TURN);
  void get().refreshSessionStats();
  void refreshStateThenList(store);
  closeAgentRunEntry(store);
  addToTimeline(store, { type: "system", title: t("timeline.agentFinished"), status: "success" });
  if (missedItsStart) void enqueueAttachBackfill(store);
}

/**
 * Commits no turn, unlike `onAgentEnd`; it only makes sure that nothing is still shown as running.
 */
export function onSettled(store: Store): void {
  store.set(CLOSED_TURN);
  void store.get().refreshSessionStats();
  closeAgentRunEntry(store);
}

export function onStatusChange(store: Store, status: StatusChangeEvent): void {
  const { get, set } = store;
  // A status that names no engine keeps the present kind.
  set(engineFields(status, get().oruEngine));
  if (status.status === "running") {
    void get().loadCommands();
    void get().loadSkills();
  } else if (!isLiveRuntime(status)) {
    // The host has dropped this engine's dialogs; an answer would reach nobody.
    set({ extensionUiRequest: null });
    closeInterruptedTurn(store);
  }
}

async function refreshStateThenList(store: Store): Promise<void> {
  // The list refresh waits for the session state, so it is scheduled with the current session
  // known.
  await store.get().refreshSessionState();
  scheduleSessionListRefresh(store);
}

function closeAgentRunEntry({ get, set }: Store): void {
  set({
    timelineEvents: closeMostRecentRunning(
      get().timelineEvents,
      ({ kind }) => kind === "agent-run",
      "success",
    ),
  });
}
