import type { StreamingToolCall, StreamingToolCalls } from "@renderer/transcript/chat-types";
import { argumentsText } from "@renderer/transcript/content-blocks";
import type { StreamedToolCallUpdate } from "@shared/engine/events";
import type { EngineToolCall } from "@shared/engine/messages";
import { stringOf } from "@shared/util/loose";

export function withToolCall(
  calls: StreamingToolCalls,
  id: string,
  call: StreamingToolCall,
): StreamingToolCalls {
  return new Map(calls).set(id, { ...call, name: stringOf(call.name) || "unknown" });
}

/** Follows a tool call while the answer is still writing it; the same map when the update changes nothing. */
export function applyToolCallUpdate(
  calls: StreamingToolCalls,
  update: StreamedToolCallUpdate,
): StreamingToolCalls {
  const call = toolCallOf(update);
  if (!call) return calls;
  if (update.type === "toolcall_start") {
    const started = { name: call.name ?? "", args: "", isExecuting: true, startedAt: performance.now() };
    return withToolCall(calls, call.id ?? "", started);
  }

  const held = call.id ? calls.get(call.id) : undefined;
  if (!call.id || !held) return calls;
  if (update.type === "toolcall_delta") {
    return withToolCall(calls, call.id, { ...held, args: held.args + (update.delta ?? "") });
  }
  return call.arguments === undefined
    ? calls
    : withToolCall(calls, call.id, { ...held, args: argumentsText(call.arguments) });
}

function toolCallOf({ toolCall, partial, contentIndex }: StreamedToolCallUpdate): EngineToolCall | undefined {
  if (toolCall || contentIndex === undefined) return toolCall;
  const block = partial?.content?.[contentIndex];
  return block?.type === "toolCall" ? block : undefined;
}
