import type { ChatMessage, StreamingToolCall, StreamingToolCalls } from "@renderer/transcript/chat-types";
import {
  markUnansweredToolCallsRunning,
  settleRunningToolCall,
} from "@renderer/transcript/reattached-tool-calls";
import { withLines } from "@renderer/transcript/unsaid-lines";

// The history of a turn joined midway already shows its running tool calls. They run and end there,
// not in the streaming bubble, or the chat would show them twice.

export function toolResultLine(toolCallId: string, toolName: string, content: string): ChatMessage {
  return {
    id: `${toolCallId}-result`,
    role: "toolResult",
    content,
    timestamp: Date.now(),
    toolCallId,
    toolName,
  };
}

export function historyRunsCall(messages: ChatMessage[], toolCallId: string): boolean {
  return messages.some(({ toolCalls }) =>
    toolCalls?.some(({ id, isExecuting }) => id === toolCallId && isExecuting),
  );
}

/** The same list when the history doesn't run that call. */
export function finishCallInHistory(
  messages: ChatMessage[],
  toolCallId: string,
  { name, result, isError = false }: Pick<StreamingToolCall, "name" | "result" | "isError">,
): ChatMessage[] {
  const settled = settleRunningToolCall(messages, toolCallId, isError);
  return settled !== messages && result
    ? withLines(settled, toolResultLine(toolCallId, name, result))
    : settled;
}

/** Hands the live calls that a freshly loaded history shows over to it. */
export function joinHistory(history: ChatMessage[], liveCalls: StreamingToolCalls) {
  let messages = markUnansweredToolCallsRunning(history);
  const shown = new Set(history.flatMap(({ toolCalls }) => toolCalls?.map(({ id }) => id) ?? []));
  const streamingToolCalls = new Map<string, StreamingToolCall>();
  for (const [id, call] of liveCalls) {
    if (!shown.has(id)) streamingToolCalls.set(id, call);
    else if (!call.isExecuting) messages = finishCallInHistory(messages, id, call);
  }
  return { messages, streamingToolCalls };
}
