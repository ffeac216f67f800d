import type { ChatMessage } from "@renderer/transcript/chat-types";
import { failUnansweredToolCalls } from "@renderer/transcript/reattached-tool-calls";
import { nextTask } from "@renderer/util/time-slices";
import type { AgentMessage } from "@shared/engine/messages";
import type { MessagesResponse } from "@shared/sessions/types";
import { joinHistory } from "../chat/joined-tool-calls";
import { saidLines, showWaiting, withWaiting } from "../chat/owned-messages";
import { backfillStreamingText } from "../events/streamed-text";
import { type StillCurrent, watchRuntime } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import {
  linesOfMessage,
  truncationLine,
  withEarlierIds,
  withLatestFailure,
  withNotices,
} from "./history-lines";
import { scheduleSessionListRefresh } from "./session-list-slice";

const PARSE_CHUNK = 50;
/** How often a load asks for a history that a joined turn keeps overtaking. */
const LOAD_ATTEMPTS = 2;
/** How long such a turn must commit nothing before its history is asked for again. */
const FIRST_LULL_MS = 250;

export async function reloadActiveSession(store: Store, { refreshList = true } = {}): Promise<void> {
  const { get, set, memory } = store;
  if (get().oruStatus === "error") return showStoredHistory(store);
  if (get().oruStatus !== "running") return;

  const load: NonNullable<typeof memory.historyLoad> = { runtimeId: get().activeSessionRuntimeId };
  const sameRuntime = watchRuntime(store);
  const isCurrent = () => memory.historyLoad === load && sameRuntime();
  memory.historyLoad = load;
  memory.loadedFile = get().sessionRuntimes[load.runtimeId ?? ""]?.sessionPath ?? null;
  set({ sessionLoading: true });
  void get().refreshSessionState();
  void get().refreshSessionStats();

  load.done = loadHistory(store, isCurrent).finally(() => {
    if (refreshList && isCurrent()) scheduleSessionListRefresh(store);
    if (memory.historyLoad === load) memory.historyLoad = null;
  });
  await load.done;
}

/** An engine that can't start keeps nobody from reading. */
async function showStoredHistory(store: Store): Promise<void> {
  const { bridge, get, set } = store;
  const { sessionRuntimes, activeSessionRuntimeId } = get();
  const path = sessionRuntimes[activeSessionRuntimeId ?? ""]?.sessionPath;
  const sameRuntime = watchRuntime(store);
  const isWanted = () => sameRuntime() && get().oruStatus === "error" && saidLines(store).length === 0;
  if (!path || !isWanted()) return;
  const messages = await linesOfReply(await quietly(bridge.session.readStored(path)), isWanted);
  if (messages && isWanted()) set({ messages: withWaiting(store, messages) });
}

/** Reloads the history once a turn that the view joined midway is over. */
export function enqueueAttachBackfill(store: Store): Promise<void> {
  const isCurrent = watchRuntime(store);
  return store.memory.switchPipeline(() => {
    if (!isCurrent()) return;
    // The end of that turn will queue another.
    if (store.get().isStreaming) store.set({ reattachedMidTurn: true });
    // Not awaited: a slow history must not hold up the switch that overtakes it.
    else void reloadActiveSession(store, { refreshList: false });
  });
}

async function loadHistory(store: Store, isCurrent: StillCurrent): Promise<void> {
  const { get, set, memory } = store;
  // Otherwise the chat holds at most pieces of a joined turn, and the history holds those too.
  const holdsConversation = saidLines(store).some(({ role }) => role === "user");

  for (let attempt = 0; attempt < LOAD_ATTEMPTS; attempt++) {
    const isUnchanged = watchLiveChat(store);
    const history = await fetchHistory(store, isCurrent);
    if (!isCurrent()) return;
    if (!history) {
      memory.loadedFile = null;
      return set({ sessionLoading: false });
    }

    const earlier = holdsConversation ? undefined : historyBeforePrompt(store, history);
    if (earlier) return set({ sessionLoading: false, messages: [...earlier, ...get().messages] });
    if (get().isStreaming ? holdsConversation : !isUnchanged()) return keepLiveChat(store);
    if (isUnchanged()) return showHistory(store, history);
  }
  keepLiveChat(store);
  void catchUpInLull(store);
}

/**
 * For a prompt that was sent before the history came: the chat follows its turn from the beginning, and lacks only what
 * came before. Undefined without such a prompt.
 */
function historyBeforePrompt({ get, memory }: Store, history: ChatMessage[]): ChatMessage[] | undefined {
  const first = get().messages.find(({ role }) => role !== "system");
  const { lineId, saidAt = Number.POSITIVE_INFINITY } = memory.latestPrompt ?? {};
  if (!first || first.id !== lineId) return undefined;
  const place = history.findIndex(({ role, timestamp }) => role === "user" && timestamp >= saidAt);
  return place < 0 ? history : history.slice(0, place);
}

/**
 * A joined turn may go on for long, and its earlier messages shouldn't be missing all that time. This holds
 * nothing up, and each miss doubles the lull it waits for.
 */
async function catchUpInLull(store: Store): Promise<void> {
  const { get, memory } = store;
  const sameRuntime = watchRuntime(store);
  await memory.historyLoad?.done;
  const isWanted = () =>
    sameRuntime() && get().reattachedMidTurn && !memory.historyLoad && !memory.localEchoes.isAwaited();

  let lullMs = FIRST_LULL_MS;
  while (isWanted()) {
    const isUnchanged = watchLiveChat(store);
    await new Promise((resolve) => setTimeout(resolve, lullMs));
    if (!isUnchanged() || !isWanted()) continue;
    const history = await fetchHistory(store, isWanted);
    if (!history || !isWanted()) return;
    if (isUnchanged()) return showHistory(store, history);
    lullMs *= 2;
  }
}

/** After a change of the chat that failed: the load that it overtook is made up for. */
export function resumeOvertakenLoad({ get, set }: Store): void {
  if (!get().sessionLoading) return;
  set({ sessionLoading: false });
  void get().reloadActiveSession({ refreshList: false });
}

/** Holds until a live event brings something that a history asked for earlier may lack. */
function watchLiveChat({ get, memory }: Store): StillCurrent {
  const { messages } = get();
  const commits = memory.committedStreamCount;
  return () => get().messages === messages && memory.committedStreamCount === commits;
}

/** The history may be older than what live events wrote, so it is loaded again when the turn is over. */
function keepLiveChat(store: Store): void {
  const { isStreaming } = store.get();
  store.set({ sessionLoading: false, reattachedMidTurn: isStreaming });
  if (!isStreaming) void enqueueAttachBackfill(store);
}

function showHistory(store: Store, history: ChatMessage[]): void {
  const {
    messages: earlier,
    isStreaming,
    streamingToolCalls,
    sessionRuntimes,
    activeSessionRuntimeId,
  } = store.get();
  const runtime = activeSessionRuntimeId ? sessionRuntimes[activeSessionRuntimeId] : undefined;
  const messages = withLatestFailure(
    withNotices(withEarlierIds(history, earlier), store.memory.notices),
    runtime,
  );
  const joined = isStreaming ? joinHistory(messages, streamingToolCalls) : { messages };
  store.memory.localEchoes.clear();
  store.set({
    sessionLoading: false,
    reattachedMidTurn: isStreaming,
    ...joined,
    messages: withWaiting(store, failUnansweredToolCalls(joined.messages)),
  });
  showWaiting(store);
  // An engine that is slow or waits for an approval sends no delta that would reveal the missed text.
  if (isStreaming) void backfillStreamingText(store);
}

async function fetchHistory({ bridge }: Store, isCurrent: StillCurrent): Promise<ChatMessage[] | undefined> {
  return linesOfReply(await quietly(bridge.session.getMessages()), isCurrent);
}

/** Undefined when it holds no history, or when overtaken. */
export async function linesOfReply(
  reply: MessagesResponse | null | undefined,
  isCurrent: StillCurrent,
): Promise<ChatMessage[] | undefined> {
  const data = reply?.success ? reply.data : undefined;
  if (!Array.isArray(data?.messages)) return undefined;
  const lines = await parseMessagesChunked(data.messages, isCurrent);
  const count = data.messages.length;
  const wasCut = data.truncatedFromStart && count > 0;
  return lines && wasCut ? [truncationLine(count, data.totalMessageCount ?? count), ...lines] : lines;
}

/** Yields between chunks so that the page can paint; undefined when overtaken. */
async function parseMessagesChunked(
  raw: AgentMessage[],
  isCurrent: StillCurrent,
): Promise<ChatMessage[] | undefined> {
  const lines: ChatMessage[] = [];
  for (let start = 0; start < raw.length; start += PARSE_CHUNK) {
    if (start > 0) await nextTask();
    if (!isCurrent()) return undefined;
    lines.push(...raw.slice(start, start + PARSE_CHUNK).flatMap(linesOfMessage));
  }
  return lines;
}
