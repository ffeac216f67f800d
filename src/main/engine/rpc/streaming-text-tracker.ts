import type { AssistantMessageEvent, RpcEvent } from "@shared/engine/events";
import type { StreamingTextSnapshot } from "@shared/engine/oru-status";
import { stringOf } from "@shared/util/loose";

const STREAMED_TEXT_FIELDS = { text_delta: "content", thinking_delta: "thinking" } as const;
const EMPTY: StreamingTextSnapshot = { content: "", thinking: "" };

/**
 * Engines send deltas only, so a view that arrives in the middle of a message has missed its start.
 * The offset stamped into each delta shows it the gap, and the snapshot fills it.
 */
export class StreamingTextTracker {
  private text = EMPTY;

  snapshot(): StreamingTextSnapshot {
    return this.text;
  }

  reset(): void {
    this.text = EMPTY;
  }

  observe(event: RpcEvent): void {
    if (event.type === "message_update") this.stamp(event.assistantMessageEvent);
    else if (event.type === "message_end" || event.type === "agent_end") this.reset();
    else if (event.type === "message_start" && event.message?.role === "assistant") this.reset();
  }

  private stamp(update: AssistantMessageEvent | undefined): void {
    if (update?.type !== "text_delta" && update?.type !== "thinking_delta") return;
    const field = STREAMED_TEXT_FIELDS[update.type];
    update.offset = this.text[field].length;
    this.text = { ...this.text, [field]: this.text[field] + (stringOf(update.delta) ?? "") };
  }
}
