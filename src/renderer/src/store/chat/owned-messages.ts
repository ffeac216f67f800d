import type { ChatMessage } from "@renderer/transcript/chat-types";
import { withLines } from "@renderer/transcript/unsaid-lines";
import type { SentMessage } from "@shared/engine/sent-message";
import { isLiveRuntime, isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { type HandedDraft, keepDrafts } from "./composer-drafts";
import { returnDraft } from "./composer-slice";
import { endTurnWithoutAgent, markNotInSession } from "./prompt-outcome";
import { engineErrorText } from "./system-lines";
import { JOINED_TURN } from "./turn-state";

// The host owns each message from Enter on. The page draws those that wait, and takes back those that go back.

/** Keeps the text until the host is known to have it; each ends with `endHandover` or by the host's word. */
export function beginHandover(store: Store, id: string, handed: HandedDraft): void {
  store.memory.handedDrafts.set(id, handed);
  keepDrafts(store);
}

export function endHandover(store: Store, id: string): HandedDraft | undefined {
  const { memory } = store;
  const handed = memory.handedDrafts.get(id);
  if (memory.handedDrafts.delete(id)) keepDrafts(store);
  return handed;
}

/** For a message that never reached the host. */
export function giveUpHandover(store: Store, id: string): void {
  const handed = endHandover(store, id);
  if (handed) returnDraft(store, handed.workspaceId, handed.draft);
}

/** What became of the messages that the page before this one sent, and of those that an earlier host left. */
export async function recoverMessages(store: Store): Promise<void> {
  const { bridge, get, memory } = store;
  const before = [...memory.handedDrafts.keys()];
  const recovered = await quietly(bridge.commands.recover(before));
  if (!recovered) return;
  for (const id of before) {
    if (recovered.unknown.includes(id)) giveUpHandover(store, id);
    else endHandover(store, id);
  }
  for (const message of recovered.returned) memory.returned.set(message.id, message);
  takeBackFor(store, memory.chatChange ? undefined : shownRuntime(store));
  if (memory.returned.size > 0) void get().refreshSessionList();
  for (const [id, paths] of memory.takenBack) if (!paths) memory.takenBack.delete(id);
}

export function followMessages(store: Store, runtime: SessionRuntimeInfo): void {
  const { get, memory } = store;
  const messages = runtime.messages ?? [];
  // Without its draft, the answer to `recover` has yet to bring it.
  const returned = messages.filter((message) => message.returned?.draft);
  for (const { id } of messages) endHandover(store, id);
  for (const message of returned) memory.returned.set(message.id, message);
  const { activeSessionRuntimeId, activeWorkspace } = get();
  // The host tells of a project's conversation before the page has gone there.
  const isInView =
    runtime.workspaceId === activeWorkspace?.id && runtime.runtimeId === activeSessionRuntimeId;
  // Once the user has chosen another one, they write for that.
  const takesBack = runtime.closed || (isInView && !memory.chatChange);
  takeBackFor(store, takesBack ? runtime : undefined);
  if (returned.some(({ id }) => memory.returned.has(id))) void get().refreshSessionList();
  if (isInView) drawWaiting(store);
}

function takeBackFor(store: Store, conversation: SessionRuntimeInfo | undefined): void {
  // After a fork, it has another file.
  const holds = (id: string) => conversation?.messages?.some((message) => message.id === id);
  takeBackWhere(
    store,
    ({ id, returned }) => returned?.sessionPath === conversation?.sessionPath || holds(id),
  );
}

/** Also those without a conversation to wait for, and the attachments of a text that an earlier page has taken back. */
function takeBackWhere(store: Store, isWanted: (message: SentMessage) => boolean | undefined): void {
  const { returned, takenBack } = store.memory;
  for (const message of [...returned.values()]) {
    if (message.returned?.sessionPath && !takenBack.has(message.id) && !isWanted(message)) continue;
    returned.delete(message.id);
    takeBack(store, message);
  }
}

/** Of those that waited when the list was asked for: nobody can open a conversation that it lacks. */
export function takeBackUnlisted(store: Store, ids: readonly string[]): void {
  const { sessionList } = store.get();
  const isListed = ({ returned }: SentMessage) =>
    sessionList.some(({ path }) => path === returned?.sessionPath);
  takeBackWhere(store, (message) => ids.includes(message.id) && !isListed(message));
}

function takeBack(store: Store, { id, workspaceId, returned }: SentMessage): void {
  const { get, set, memory } = store;
  if (!returned?.draft || memory.takenBack.get(id)) return;
  // An earlier page has kept the text, but no attachments.
  const isTextKept = memory.takenBack.has(id);
  const { reason } = returned;
  const draft = isTextKept ? { ...returned.draft, text: "" } : returned.draft;
  memory.takenBack.set(
    id,
    draft.attachments.map(({ path }) => path),
  );
  endHandover(store, id);
  const isShown = get().messages.some((line) => line.id === id);
  if (reason === undefined) set({ messages: get().messages.filter((line) => line.id !== id) });
  else if (isShown) showRefusal(store, id, reason);
  const { workspaces, workspacesLoaded } = get();
  if (!workspacesLoaded || workspaces.some((workspace) => workspace.id === workspaceId))
    returnDraft(store, workspaceId, draft);
  else keepDrafts(store);
}

function showRefusal(store: Store, id: string, reason: string): void {
  const { latestPrompt } = store.memory;
  if (latestPrompt?.lineId === id) endTurnWithoutAgent(store, latestPrompt, { reason });
  else {
    markNotInSession(store, id);
    // A joined turn ends with another load of the history, which adds the tab's own refusal anew.
    if (shownRuntime(store)?.promptRefusal !== reason) store.get().addNotice(engineErrorText(reason));
  }
}

export function shownRuntime({ get }: Store): SessionRuntimeInfo | undefined {
  const { sessionRuntimes, activeSessionRuntimeId } = get();
  return sessionRuntimes[activeSessionRuntimeId ?? ""];
}

function waitingMessages(store: Store): SentMessage[] {
  return shownRuntime(store)?.messages?.filter(({ returned }) => !returned) ?? [];
}

function isWaiting(store: Store) {
  const waiting = waitingMessages(store);
  return ({ id }: ChatMessage) =>
    store.memory.handedDrafts.has(id) || waiting.some((message) => message.id === id);
}

export const saidLines = (store: Store) => {
  const waits = isWaiting(store);
  return store.get().messages.filter((line) => !waits(line));
};

/** The lines with those that wait for the conversation on view: no history holds them. */
export function withWaiting(store: Store, lines: ChatMessage[]): ChatMessage[] {
  const waiting = waitingMessages(store);
  const drawn = store.get().messages.filter(isWaiting(store));
  const undrawn = waiting.filter(({ id }) => ![...drawn, ...lines].some((line) => line.id === id));
  const runtime = shownRuntime(store);
  const added = undrawn.map(({ id, text, sentAt }, index): ChatMessage => {
    // The first one opens the next turn, whose answer comes below it.
    const opensTurn = index === 0 && drawn.length === 0 && runtime && !isMidTurn(runtime);
    const line = { id, role: "user", content: text, timestamp: sentAt } as const;
    return opensTurn ? line : { ...line, unsaid: true };
  });
  const isNew = ({ id }: ChatMessage) => !lines.some((line) => line.id === id);
  return [...lines, ...[...drawn.filter(isNew), ...added].sort((a, b) => a.timestamp - b.timestamp)];
}

/** A message waits for its engine: it can be stopped like the turn that it begins. */
export function hasTurnAhead({ messages }: SessionRuntimeInfo): boolean {
  return messages?.some(({ queued, returned }) => !queued && !returned) ?? false;
}

/** For a conversation that has come into view. */
export function showWaiting(store: Store): void {
  takeBackFor(store, shownRuntime(store));
  drawWaiting(store);
}

function drawWaiting(store: Store): void {
  const { get, set } = store;
  const runtime = shownRuntime(store);
  if (runtime && isLiveRuntime(runtime) && hasTurnAhead(runtime) && !get().isStreaming) set(JOINED_TURN);
  const { messages, isStreaming, pendingSteering, pendingFollowUp } = get();
  // What no longer waits was done without a turn, or its history is on its way.
  const shown = withWaiting(
    store,
    messages.filter(({ unsaid }) => !unsaid),
  );
  const settled = messages.filter(({ id, unsaid }) => unsaid && !shown.some((line) => line.id === id));
  const lines = withLines(
    shown,
    ...settled.map((line): ChatMessage => ({ ...line, unsaid: undefined, notInSession: true })),
  );
  const isSame = lines.length === messages.length && lines.every((line, index) => line === messages[index]);
  if (!isSame) set({ messages: lines });
  const queued = waitingMessages(store).flatMap(({ text, queued }) => (queued ? text : []));
  // The engine tells of its queue only when that changes.
  if (isStreaming && queued.length > 0 && pendingSteering.length + pendingFollowUp.length === 0)
    set({ pendingSteering: queued });
}

/** True when the engine has said a message that stands in the chat, whose line now takes its place. */
export function settleSaid(store: Store, sentId: string | undefined, said: ChatMessage): boolean {
  const { get, set, memory } = store;
  const isSame = (line: ChatMessage) =>
    sentId === undefined ? line.unsaid && line.content === said.content : line.id === sentId;
  const line = get().messages.find(isSame);
  if (!line) return false;
  endHandover(store, line.id);
  forgetWaiting(store, line.id);
  memory.localEchoes.consume(line.content);
  if (memory.latestPrompt?.lineId === line.id) memory.latestPrompt.saidAt = said.timestamp;
  if (!line.unsaid) return true;
  const others = get().messages.filter((other) => other !== line);
  set({ messages: withLines(others, { attachments: said.attachments, ...line, unsaid: undefined }) });
  return true;
}

/** Before the host's next snapshot says so. */
function forgetWaiting(store: Store, id: string): void {
  const runtime = shownRuntime(store);
  if (!runtime?.messages) return;
  const messages = runtime.messages.filter((message) => message.id !== id);
  const { sessionRuntimes } = store.get();
  store.set({ sessionRuntimes: { ...sessionRuntimes, [runtime.runtimeId]: { ...runtime, messages } } });
}
