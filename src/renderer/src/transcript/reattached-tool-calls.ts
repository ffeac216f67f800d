import type { ChatMessage, ChatToolCall } from "./chat-types";
import { MARKER_PROVIDER } from "./claude-cli-markers";

// A history loaded in mid-turn has the calls of the running tools but no results, and the view missed their starts.

export function markUnansweredToolCallsRunning(messages: ChatMessage[]): ChatMessage[] {
  const turnStart = messages.findLastIndex(({ role }) => role === "user");
  return patchToolCalls(messages, turnStart, unansweredIn(messages), { isExecuting: true });
}

/** For calls that don't run: whatever ended their turn kept them from being carried out. */
export function failUnansweredToolCalls(messages: ChatMessage[]): ChatMessage[] {
  const isUnanswered = unansweredIn(messages);
  // Calls that were cut out of a text may have had no result there.
  const failed = (call: ChatToolCall, { provider }: ChatMessage) =>
    provider !== MARKER_PROVIDER && isUnanswered(call);
  return patchToolCalls(messages, 0, failed, { isError: true });
}

function unansweredIn(messages: ChatMessage[]): (call: ChatToolCall) => boolean {
  const answered = new Set(
    messages.filter(({ role }) => role === "toolResult").map(({ toolCallId }) => toolCallId),
  );
  return ({ id, result, isError, isExecuting }) =>
    !answered.has(id) && result === undefined && isError === undefined && !isExecuting;
}

export function settleRunningToolCall(
  messages: ChatMessage[],
  toolCallId: string,
  isError: boolean,
): ChatMessage[] {
  const isEnding = (call: ChatToolCall) => call.id === toolCallId && call.isExecuting === true;
  return patchToolCalls(messages, 0, isEnding, { isExecuting: false, isError });
}

export function failRunningToolCalls(messages: ChatMessage[]): ChatMessage[] {
  const isRunning = (call: ChatToolCall) => call.isExecuting === true;
  return patchToolCalls(messages, 0, isRunning, { isExecuting: false, isError: true });
}

/** Untouched messages stay the same objects, and an untouched list the same list. */
function patchToolCalls(
  messages: ChatMessage[],
  from: number,
  applies: (call: ChatToolCall, message: ChatMessage) => boolean,
  patch: Partial<ChatToolCall>,
): ChatMessage[] {
  const patched = messages.map((message, index) => {
    if (index < from || !message.toolCalls?.some((call) => applies(call, message))) return message;
    return {
      ...message,
      toolCalls: message.toolCalls.map((call) => (applies(call, message) ? { ...call, ...patch } : call)),
    };
  });
  return patched.some((message, index) => message !== messages[index]) ? patched : messages;
}
