import type { ChatMessage } from "@renderer/transcript/chat-types";
import type { EventOfType } from "@shared/engine/events";
import { listOf } from "@shared/util/loose";
import type { Store } from "../store";
import { type ComposerDraft, returnDraft } from "./composer-slice";

/** A message typed into the running turn. The engine says it when the turn has room, or never when that is stopped. */
export interface SentSteer {
  line: ChatMessage;
  runtimeId: string | null;
  workspaceId: string;
  draft: ComposerDraft;
  /** The engine's queue has held it. */
  queued?: true;
}

function steersOnView({ get, memory }: Store): SentSteer[] {
  return memory.sentSteers.filter(({ runtimeId }) => runtimeId === get().activeSessionRuntimeId);
}

export function forgetSteers({ memory }: Store, steers: SentSteer[]): void {
  memory.sentSteers = memory.sentSteers.filter((steer) => !steers.includes(steer));
}

export function onQueueUpdate(store: Store, event: EventOfType<"queue_update">): void {
  const pendingSteering = listOf(event.steering).map(String);
  const pendingFollowUp = listOf(event.followUp).map(String);
  store.set({ pendingSteering, pendingFollowUp });
  for (const steer of steersOnView(store))
    if (pendingSteering.includes(steer.line.content)) steer.queued = true;
  // During a turn, what leaves the queue is about to be said.
  if (!store.get().isStreaming) takeBackUnsaidSteers(store);
}

/** True when the text is that of a steer whose line the chat already shows. */
export function settleSaidSteer(store: Store, text: string): boolean {
  const steer = steersOnView(store).find(({ line }) => line.content === text);
  if (!steer) return false;
  forgetSteers(store, [steer]);
  return store.get().messages.some(({ id }) => id === steer.line.id);
}

/** After a turn: what its engine has dropped from the queue unsaid goes from the chat back to the composer. */
export function takeBackUnsaidSteers(store: Store): void {
  const { messages } = store.get();
  const isShown = ({ line }: SentSteer) => messages.some(({ id }) => id === line.id);
  // The others were sent before the user looked away. Only the history, which is on its way, tells whether they were said.
  takeBackSteers(store, droppedSteers(store).filter(isShown));
}

export function takeBackSteers(store: Store, steers: SentSteer[]): void {
  if (steers.length === 0) return;
  const { messages } = store.get();
  store.set({ messages: messages.filter(({ id }) => !steers.some(({ line }) => line.id === id)) });
  returnToComposer(store, steers);
}

function droppedSteers(store: Store): SentSteer[] {
  const { pendingSteering } = store.get();
  return steersOnView(store).filter(({ queued, line }) => queued && !pendingSteering.includes(line.content));
}

function returnToComposer(store: Store, steers: SentSteer[]): void {
  forgetSteers(store, steers);
  for (const { line, workspaceId, draft } of steers) {
    store.memory.localEchoes.consume(line.content);
    returnDraft(store, workspaceId, draft);
  }
}

/**
 * No history holds what still waits in the engine's queue. Whoever comes back to a running turn finds it there
 * again; when the turn has ended meanwhile, it goes to the composer.
 */
export function withWaitingSteers(store: Store, history: ChatMessage[]): ChatMessage[] {
  const wasSaid = ({ line }: SentSteer) =>
    history.some(
      ({ role, content, timestamp }) =>
        role === "user" && content === line.content && timestamp >= line.timestamp,
    );
  forgetSteers(store, steersOnView(store).filter(wasSaid));
  if (!store.get().isStreaming) {
    returnToComposer(store, droppedSteers(store));
    return history;
  }
  const waiting = steersOnView(store);
  const queued = waiting.flatMap((steer) => (steer.queued ? [steer.line.content] : []));
  // The engine tells of its queue only when that changes.
  if (store.get().pendingSteering.length === 0) store.set({ pendingSteering: queued });
  return [...history, ...waiting.map(({ line }) => line)];
}
