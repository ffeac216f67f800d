import { extractToolCalls } from "@renderer/transcript/content-blocks";
import { parseAgentMessage } from "@renderer/transcript/message-parsing";
import type { EventOfType } from "@shared/engine/events";
import type { AgentMessage } from "@shared/engine/messages";
import { t } from "@shared/i18n/translate";
import { isStoppedAnswer } from "@shared/sessions/stopped-answer";
import { finishCallInHistory } from "../chat/joined-tool-calls";
import { settleSaid } from "../chat/owned-messages";
import { addSystemLine } from "../chat/system-lines";
import { addToTimeline } from "../chat/timeline-slice";
import { turnErrorText } from "../chat/turn-error";
import { openedTurnState } from "../chat/turn-state";
import type { Store } from "../store";
import { onTextDelta } from "./streamed-text";
import { applyToolCallUpdate } from "./streamed-tool-calls";
import { handleTurnComplete } from "./turn-commit";

/** Shows a prompt that came from inside the engine, from an extension for example, or was sent by an earlier page. */
export function onMessageStart(store: Store, { message, sentId }: EventOfType<"message_start">): void {
  const { get, set, memory } = store;
  const prompt = message?.role === "user" ? parseAgentMessage(message) : undefined;
  if (!prompt || settleSaid(store, sentId, prompt)) return;
  if (!prompt.content.trim() || memory.localEchoes.consume(prompt.content)) return;
  get().addMessage({ ...prompt, id: sentId ?? prompt.id });
  if (!get().isStreaming) set(openedTurnState());
  addToTimeline(store, { type: "system", title: t("timeline.externalPromptReceived"), status: "success" });
}

export function onMessageUpdate(
  store: Store,
  { assistantMessageEvent: update }: EventOfType<"message_update">,
): void {
  switch (update?.type) {
    case "text_delta":
    case "thinking_delta":
      onTextDelta(store, update);
      break;
    case "toolcall_start":
    case "toolcall_delta":
    case "toolcall_end":
      store.set({ streamingToolCalls: applyToolCallUpdate(store.get().streamingToolCalls, update) });
      break;
  }
}

export function onMessageEnd(store: Store, { message }: EventOfType<"message_end">): void {
  if (message?.role === "assistant") onAnswerEnd(store, message);
  else if (message?.role === "toolResult" && store.get().reattachedMidTurn)
    onJoinedToolResult(store, message);
}

/** A tool that ended before the view joined has no other way to end in the history. */
function onJoinedToolResult({ get, set, memory }: Store, message: AgentMessage): void {
  // A history that is on its way may not have this result yet.
  memory.committedStreamCount++;
  const { toolCallId, toolName = "", content: result, isError } = parseAgentMessage(message) ?? {};
  if (toolCallId)
    set({ messages: finishCallInHistory(get().messages, toolCallId, { name: toolName, result, isError }) });
}

function onAnswerEnd(store: Store, answer: AgentMessage): void {
  // An answer that was stopped before its first word: what its turn had begun comes before the stop.
  const { streamingContent, streamingThinking } = store.get();
  const isMereStop = isStoppedAnswer(answer) && extractToolCalls(answer.content).length === 0;
  if (isMereStop && !streamingContent && !streamingThinking) handleTurnComplete(store, undefined, true);
  handleTurnComplete(store, answer, false);
  const error = turnErrorText(answer);
  if (error) addSystemLine(store, error);
  addToTimeline(store, {
    type: "assistant_message",
    title: t(error ? "timeline.assistantResponseFailed" : "timeline.assistantResponseComplete"),
    status: error ? "error" : "success",
  });
}
