import type { ChatMessage } from "@renderer/transcript/chat-types";
import { withLines } from "@renderer/transcript/unsaid-lines";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import type { EventOfType } from "@shared/engine/events";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { listOf } from "@shared/util/loose";
import type { Store } from "../store";
import { type ComposerDraft, EMPTY_COMPOSER_DRAFT, returnDraft } from "./composer-slice";

const STEERS_STORAGE_KEY = "oru-desktop.sent-steers";

/** A message typed into the running turn. The engine says it when the turn has room, or never when that is stopped. */
export interface SentSteer {
  line: ChatMessage;
  runtimeId: string | null;
  workspaceId: string;
  draft: ComposerDraft;
  /** The engine's queue has held it. */
  queued?: true;
}

function isSentSteer(value: unknown): value is SentSteer {
  if (!isObject(value) || !isObject(value.line) || !isObject(value.draft)) return false;
  return [value.workspaceId, value.line.id, value.line.content, value.draft.text].every(isString);
}

/** Those of the page before this one: the engines, with their queues, outlive a reload and a crash of the browser. */
export function keptSteers(): SentSteer[] {
  return listOf(parseJson(readLocal(STEERS_STORAGE_KEY) ?? "")).filter(isSentSteer);
}

/** As with drafts, attachments may be large and stay behind. */
export function setSentSteers({ memory }: Store, steers: SentSteer[]): void {
  memory.sentSteers = steers;
  const kept = steers.map(({ line, draft, ...steer }) => ({
    ...steer,
    line: { ...line, attachments: undefined },
    draft: { ...EMPTY_COMPOSER_DRAFT, text: draft.text },
    queued: true,
  }));
  keepText(STEERS_STORAGE_KEY, kept.length ? JSON.stringify(kept) : null);
}

function steersOnView({ get, memory }: Store): SentSteer[] {
  return memory.sentSteers.filter(({ runtimeId }) => runtimeId === get().activeSessionRuntimeId);
}

export function forgetSteers(store: Store, steers: SentSteer[]): void {
  if (steers.length === 0) return;
  setSentSteers(
    store,
    store.memory.sentSteers.filter((steer) => !steers.includes(steer)),
  );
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

/** True when the text is that of a steer, whose line now takes its place in the conversation. */
export function settleSaidSteer(store: Store, text: string): boolean {
  const steer = steersOnView(store).find(({ line }) => line.content === text);
  if (!steer) return false;
  forgetSteers(store, [steer]);
  const others = store.get().messages.filter(({ id }) => id !== steer.line.id);
  store.set({ messages: withLines(others, { ...steer.line, unsaid: undefined }) });
  return true;
}

/** After a turn: what its engine has dropped from the queue unsaid goes from the chat back to the composer. */
export function takeBackUnsaidSteers(store: Store): void {
  const { pendingSteering, messages } = store.get();
  const isShown = ({ line }: SentSteer) => messages.some(({ id }) => id === line.id);
  // The others were sent before the user looked away. Only the history, which is on its way, tells whether they were said.
  const over = steersOnView(store).filter(
    (steer) => isShown(steer) && !pendingSteering.includes(steer.line.content),
  );
  if (over.length === 0) return;
  takeBackSteers(
    store,
    over.filter(({ queued }) => queued),
  );
  // What came too late for that turn begins the next one.
  forgetSteers(store, over);
  const isOver = ({ id }: ChatMessage) => over.some(({ line }) => line.id === id);
  store.set((state) => ({
    messages: state.messages.map((line) => (isOver(line) ? { ...line, unsaid: undefined } : line)),
  }));
}

export function takeBackSteers(store: Store, steers: SentSteer[]): void {
  if (steers.length === 0) return;
  forgetSteers(store, steers);
  const isReturned = ({ id }: ChatMessage) => steers.some(({ line }) => line.id === id);
  store.set((state) => ({ messages: state.messages.filter((line) => !isReturned(line)) }));
  for (const { line, workspaceId, draft } of steers) {
    store.memory.localEchoes.consume(line.content);
    returnDraft(store, workspaceId, draft);
  }
}

/** Those whose conversation went with an earlier run of the application: no engine will say them any more. */
export function takeBackLostSteers(store: Store): void {
  const { sessionRuntimes } = store.get();
  takeBackSteers(
    store,
    store.memory.sentSteers.filter(({ runtimeId }) => runtimeId && !(runtimeId in sessionRuntimes)),
  );
}

/**
 * No history holds what still waits in the engine's queue. Whoever comes back to a running turn finds it there
 * again; when the turn has ended meanwhile, it goes to the composer.
 */
export function withWaitingSteers(store: Store, history: ChatMessage[]): ChatMessage[] {
  const { isStreaming, pendingSteering } = store.get();
  forgetSteers(store, saidSteers(steersOnView(store), history));
  const queued = steersOnView(store).filter((steer) => steer.queued);
  if (!isStreaming) {
    takeBackSteers(
      store,
      queued.filter(({ line }) => !pendingSteering.includes(line.content)),
    );
  } else if (pendingSteering.length === 0) {
    // The engine tells of its queue only when that changes.
    store.set({ pendingSteering: queued.map(({ line }) => line.content) });
  }
  return [...history, ...steersOnView(store).map(({ line }) => line)];
}

/** Each prompt of the history answers for one steer: the same words may have been typed twice. */
function saidSteers(steers: SentSteer[], history: ChatMessage[]): SentSteer[] {
  const prompts = history.filter(({ role }) => role === "user");
  return steers.filter(({ line }) => {
    const index = prompts.findIndex(
      ({ content, timestamp }) => content === line.content && timestamp >= line.timestamp,
    );
    return index >= 0 && prompts.splice(index, 1).length > 0;
  });
}
