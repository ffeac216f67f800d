import type { ChatMessage, ChatToolCall } from "./chat-types";

// A history loaded in mid-turn has the calls of the running tools but no results, and the view missed their starts.

export function markUnansweredToolCallsRunning(messages: ChatMessage[]): ChatMessage[] {
  const turnStart = messages.findLastIndex(({ role }) => role === "user");
  const answered = new Set(
    messages.filter(({ role }) => role === "toolResult").map(({ toolCallId }) => toolCallId),
  );
  const isUnanswered = (call: ChatToolCall) =>
    !answered.has(call.id) && call.result === undefined && call.isError === undefined && !call.isExecuting;
  return patchToolCalls(messages, turnStart, isUnanswered, { isExecuting: true });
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
  applies: (call: ChatToolCall) => boolean,
  patch: Partial<ChatToolCall>,
): ChatMessage[] {
  const patched = messages.map((message, index) => {
    if (index < from || !message.toolCalls?.some(applies)) return message;
    return {
      ...message,
      toolCalls: message.toolCalls.map((call) => (applies(call) ? { ...call, ...patch } : call)),
    };
  });
  return patched.some((message, index) => message !== messages[index]) ? patched : messages;
}
