import type { StreamingToolCall } from "@renderer/transcript/chat-types";
import { argumentsText, toolOutput } from "@renderer/transcript/content-blocks";
import type { EventOfType } from "@shared/engine/events";
import { t } from "@shared/i18n/translate";
import { finishCallInHistory, historyRunsCall } from "../chat/joined-tool-calls";
import { addToTimeline, closeMostRecentRunning } from "../chat/timeline-slice";
import type { Store } from "../store";
import { withToolCall } from "./streamed-tool-calls";

const TIMELINE_ARGUMENT_CHARS = 200;

export function onToolStart(
  store: Store,
  { toolCallId, toolName, args }: EventOfType<"tool_execution_start">,
): void {
  const text = argumentsText(args);
  setLiveCall(store, toolCallId, {
    name: toolName,
    args: text,
    isExecuting: true,
    startedAt: performance.now(),
  });
  addToTimeline(store, {
    type: "tool_start",
    title: t("timeline.tool", { tool: toolName }),
    detail: text.slice(0, TIMELINE_ARGUMENT_CHARS),
    status: "running",
    metadata: { toolCallId },
  });
}

export function onToolUpdate(store: Store, event: EventOfType<"tool_execution_update">): void {
  const { toolCallId, toolName, args, partialResult } = event;
  const held = store.get().streamingToolCalls.get(toolCallId);
  const call = held ?? { name: toolName, args: argumentsText(args), isExecuting: true };
  setLiveCall(store, toolCallId, { ...call, result: toolOutput(partialResult?.content) || held?.result });
}

export function onToolEnd(store: Store, event: EventOfType<"tool_execution_end">): void {
  const { get, set } = store;
  const { toolCallId, toolName } = event;
  const isError = event.isError === true;
  const result = toolOutput(event.result?.content);
  const held = get().streamingToolCalls.get(toolCallId);
  if (held) {
    const durationMs = held.startedAt === undefined ? held.durationMs : performance.now() - held.startedAt;
    setLiveCall(store, toolCallId, {
      ...held,
      isExecuting: false,
      isError,
      result: result || held.result,
      durationMs,
    });
  } else {
    set({ messages: finishCallInHistory(get().messages, toolCallId, { name: toolName, result, isError }) });
  }
  const status = isError ? "error" : "success";
  set({
    timelineEvents: closeMostRecentRunning(
      get().timelineEvents,
      ({ type, metadata }) => type === "tool_start" && metadata?.toolCallId === toolCallId,
      status,
    ),
  });
  addToTimeline(store, {
    type: "tool_end",
    title: t("timeline.tool", { tool: toolName }),
    status,
    metadata: { toolCallId },
  });
}

function setLiveCall({ get, set }: Store, id: string, call: StreamingToolCall): void {
  const { streamingToolCalls, messages, reattachedMidTurn } = get();
  if (reattachedMidTurn && !streamingToolCalls.has(id) && historyRunsCall(messages, id)) return;
  set({ streamingToolCalls: withToolCall(streamingToolCalls, id, call) });
}
