import type { EventOfType } from "@shared/engine/events";
import { listOf } from "@shared/util/loose";
import type { Store } from "../store";
import { type ComposerDraft, returnDraft } from "./composer-slice";

/** A message typed into the running turn. The engine says it when the turn has room, or never when that is stopped. */
export interface SentSteer {
  text: string;
  lineId: string;
  workspaceId: string;
  draft: ComposerDraft;
  /** The engine's queue has held it. */
  queued?: true;
}

export function onQueueUpdate(store: Store, event: EventOfType<"queue_update">): void {
  const pendingSteering = listOf(event.steering).map(String);
  const pendingFollowUp = listOf(event.followUp).map(String);
  store.set({ pendingSteering, pendingFollowUp });
  for (const steer of store.memory.sentSteers) if (pendingSteering.includes(steer.text)) steer.queued = true;
  // During a turn, what leaves the queue is about to be said.
  if (!store.get().isStreaming) takeBackUnsaidSteers(store);
}

/** True when the text is that of a steer, which its line already shows. */
export function settleSaidSteer({ memory }: Store, text: string): boolean {
  const index = memory.sentSteers.findIndex((steer) => steer.text === text);
  if (index >= 0) memory.sentSteers = memory.sentSteers.toSpliced(index, 1);
  return index >= 0;
}

/** After a turn: what its engine has dropped from the queue unsaid goes from the chat back to the composer. */
export function takeBackUnsaidSteers(store: Store): void {
  const { get, set, memory } = store;
  const { pendingSteering, messages } = get();
  const unsaid = memory.sentSteers.filter(({ queued, text }) => queued && !pendingSteering.includes(text));
  if (unsaid.length === 0) return;
  memory.sentSteers = memory.sentSteers.filter((steer) => !unsaid.includes(steer));
  set({ messages: messages.filter(({ id }) => !unsaid.some(({ lineId }) => lineId === id)) });
  for (const { text, workspaceId, draft } of unsaid) {
    memory.localEchoes.consume(text);
    returnDraft(store, workspaceId, draft);
  }
}
