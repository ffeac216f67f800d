import type { ChatMessage } from "@renderer/transcript/chat-types";
import { parseAgentMessage } from "@renderer/transcript/message-parsing";
import type { AgentMessage } from "@shared/engine/messages";
import { t } from "@shared/i18n/translate";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { engineErrorText, systemLine } from "../chat/system-lines";
import { turnErrorText } from "../chat/turn-error";

/** The lines of one saved message: as in the live chat, a failed answer is followed by its reason. */
export function linesOfMessage(message: AgentMessage): ChatMessage[] {
  const line = parseAgentMessage(message);
  if (!line) return [];
  const error = line.role === "assistant" ? turnErrorText(message) : undefined;
  return error ? [line, { ...systemLine(error), timestamp: line.timestamp }] : [line];
}

export function truncationLine(count: number, total: number): ChatMessage {
  return systemLine(t("store.messages.truncatedHistory", { count, total }));
}

/** A line that was on screen before keeps its id, and with it its scroll anchor and its open rows. */
export function withEarlierIds(loaded: ChatMessage[], earlier: ChatMessage[]): ChatMessage[] {
  const earlierById = new Map(earlier.map((message) => [message.id, message]));
  const loadedIds = new Set(loaded.map(({ id }) => id));
  const unused = new Map<string, ChatMessage[]>();
  // A line that already has the engine's id must not lend it to another of the same text.
  for (const message of earlier.filter(({ id }) => !loadedIds.has(id))) {
    const key = identityOf(message);
    unused.set(key, [...(unused.get(key) ?? []), message]);
  }
  return loaded.map((message) => {
    const twin = earlierById.get(message.id) ?? unused.get(identityOf(message))?.shift();
    return twin ? { ...message, id: twin.id, initiallyShowThinking: twin.initiallyShowThinking } : message;
  });
}

function identityOf({ role, content, thinking = "", toolCallId = "", toolCalls = [] }: ChatMessage): string {
  const callIds = content || thinking ? [] : toolCalls.map(({ id }) => id);
  return [role, content, thinking, toolCallId, ...callIds].join("\0");
}

/** Puts each of the page's own notices back at its place in time. */
export function withNotices(messages: ChatMessage[], notices: ChatMessage[]): ChatMessage[] {
  return notices.reduce((lines, notice) => {
    const place = lines.findLastIndex(({ timestamp }) => timestamp <= notice.timestamp) + 1;
    return lines.toSpliced(place, 0, notice);
  }, messages);
}

/**
 * A refused prompt and a crash never reached the session file, so every load adds their lines anew. Without the
 * latter, an answer that a crash cut off would pass for a finished one.
 */
export function withLatestFailure(
  messages: ChatMessage[],
  runtime: SessionRuntimeInfo | undefined,
): ChatMessage[] {
  const { runtimeId, crashReport, promptRefusal } = runtime ?? {};
  if (crashReport !== undefined)
    return [...messages, systemLine(engineErrorText(crashReport), `${runtimeId}-crash`)];
  if (promptRefusal === undefined) return messages;
  return [...messages, systemLine(engineErrorText(promptRefusal), `${runtimeId}-prompt-refusal`)];
}
