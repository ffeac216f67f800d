import type { ChatMessage, ChatToolCall, StreamingToolCall } from "@renderer/transcript/chat-types";
import { splitClaudeCliMarkers } from "@renderer/transcript/claude-cli-markers";
import { extractToolCalls } from "@renderer/transcript/content-blocks";
import { generateId } from "@renderer/transcript/message-id";
import { parseAgentMessage } from "@renderer/transcript/message-parsing";
import { withLines } from "@renderer/transcript/unsaid-lines";
import type { AgentMessage } from "@shared/engine/messages";
import { isStoppedAnswer } from "@shared/sessions/stopped-answer";
import { stringOf } from "@shared/util/loose";
import type { AppState } from "../app-state";
import { toolResultLine } from "../chat/joined-tool-calls";
import type { Store } from "../store";

/**
 * Moves what has streamed into the chat. An answer's prose is committed when its message ends; its tool calls
 * stay live until `completeTools`, and then become a line of their own, followed by their results.
 */
export function handleTurnComplete(
  store: Store,
  message: AgentMessage | undefined,
  completeTools: boolean,
): void {
  store.memory.committedStreamCount++;
  store.set((state) => commitTurn(state, message, completeTools));
}

function commitTurn(
  state: AppState,
  message: AgentMessage | undefined,
  completeTools: boolean,
): Partial<AppState> {
  const final = !completeTools && Array.isArray(message?.content) ? parseAgentMessage(message) : undefined;
  const nativeCalls = final ? extractToolCalls(message?.content) : [];
  const liveCalls = new Map(state.streamingToolCalls);
  for (const { id, name, arguments: args } of nativeCalls) {
    liveCalls.set(id, { isExecuting: true, ...liveCalls.get(id), name, args });
  }

  const sessionModel = state.sessionState?.model;
  const prose = final
    ? { content: final.content, toolCalls: final.toolCalls?.slice(nativeCalls.length) ?? [] }
    : splitClaudeCliMarkers(state.streamingContent, sessionModel?.provider);
  const closedCalls = completeTools ? [...liveCalls] : [];
  const toolCalls = [...closedCalls.map(([id, call]) => closedToolCall(id, call)), ...prose.toolCalls];

  const answer: ChatMessage = {
    id: state.streamingId,
    role: "assistant",
    content: prose.content,
    timestamp: final?.timestamp ?? Date.now(),
    thinking: (final?.thinking ?? state.streamingThinking) || undefined,
    initiallyShowThinking: state.streamingThinking !== "" || undefined,
    toolCalls: toolCalls.length > 0 ? toolCalls : undefined,
    model: stringOf(message?.model) ?? sessionModel?.id,
    provider: stringOf(message?.provider) ?? sessionModel?.provider,
    stopped: (!completeTools && isStoppedAnswer(message)) || undefined,
  };
  const results = closedCalls.flatMap(([id, { name, result }]) =>
    result ? toolResultLine(id, name, result) : [],
  );
  const showsSomething = answer.content || answer.thinking || answer.toolCalls || answer.stopped;

  return {
    messages: showsSomething ? withLines(state.messages, answer, ...results) : state.messages,
    streamingId: generateId(),
    streamingContent: "",
    streamingThinking: "",
    streamingToolCalls: completeTools ? new Map() : liveCalls,
  };
}

function closedToolCall(
  id: string,
  { name, args, result, isError, isExecuting, durationMs }: StreamingToolCall,
): ChatToolCall {
  // A tool that still ran when its turn ended, or had yet to begin, was stopped with it.
  return {
    id,
    name,
    arguments: args,
    result,
    isError: isExecuting || isError,
    isExecuting: false,
    durationMs,
  };
}
