import { parseAgentMessage } from "@renderer/chat/parsing/message-parsing";
import type { EventOfType } from "@shared/engine/events";
import type { AgentMessage } from "@shared/engine/messages";
import { t } from "@shared/i18n/translate";
import { isStoppedAnswer } from "@shared/sessions/stopped-answer";
import { stringOf } from "@shared/util/loose";
import { addSystemLine, engineErrorText } from "../chat/system-lines";
import { addToTimeline } from "../chat/timeline-slice";
import { openedTurnState } from "../chat/turn-state";
import type { Store } from "../store";
import { onTextDelta } from "./streamed-text";
import { applyToolCallUpdate } from "./streamed-tool-calls";
import { handleTurnComplete } from "./turn-commit";

/** What engines record when the user stops an answer; it is no error. */
const GENERIC_ABORT_MESSAGES = new Set(["", "Request was aborted", "Interrupted by user"]);

/** Shows a prompt that came from inside the engine, from an extension for example. */
export function onMessageStart(store: Store, { message }: EventOfType<"message_start">): void {
  const { get, set, memory } = store;
  const prompt = message?.role === "user" ? parseAgentMessage(message) : undefined;
  if (!prompt?.content.trim() || memory.localEchoes.consume(prompt.content)) return;
  get().addMessage(prompt);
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
  if (message?.role !== "assistant") return;
  handleTurnComplete(store, message, false);
  const error = turnErrorText(message);
  const failed = error !== undefined;
  if (failed) addSystemLine(store, engineErrorText(error));
  addToTimeline(store, {
    type: "assistant_message",
    title: t(failed ? "timeline.assistantResponseFailed" : "timeline.assistantResponseComplete"),
    status: failed ? "error" : "success",
  });
}

/** Why an answer failed, possibly as an empty text; undefined when it did not. */
function turnErrorText(answer: AgentMessage): string | undefined {
  const reason = stringOf(answer.errorMessage) ?? "";
  const failed =
    answer.stopReason === "error" || (isStoppedAnswer(answer) && !GENERIC_ABORT_MESSAGES.has(reason));
  return failed ? reason : undefined;
}
