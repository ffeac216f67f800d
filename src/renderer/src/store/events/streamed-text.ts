import type { StreamedTextDelta } from "@shared/engine/events";
import { stringOf } from "@shared/util/loose";
import { watchRuntime } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";

const STREAMED_DELTA_FIELDS = {
  text_delta: "streamingContent",
  thinking_delta: "streamingThinking",
} as const;

export function onTextDelta(store: Store, { type, delta, offset }: StreamedTextDelta): void {
  const field = STREAMED_DELTA_FIELDS[type];
  const held = store.get()[field];
  const placed = placeStreamedDelta(held, stringOf(delta) ?? "", offset);
  if (placed === undefined) void backfillStreamingText(store);
  else if (placed !== held) store.set({ [field]: placed });
}

/** The text with the delta at its offset; undefined when the text before that offset was missed. */
function placeStreamedDelta(held: string, delta: string, offset = held.length): string | undefined {
  if (offset > held.length) return undefined;
  if (offset + delta.length <= held.length) return held;
  return held.slice(0, offset) + delta;
}

/** Fetches what the current answer streamed before the view joined it; later deltas go on from there. */
export async function backfillStreamingText(store: Store): Promise<void> {
  const { bridge, get, set, memory } = store;
  if (memory.streamingTextBackfillRuns) return;
  const isCurrent = watchRuntime(store);
  const commits = memory.committedStreamCount;

  memory.streamingTextBackfillRuns = true;
  const snapshot = await quietly(bridge.session.getStreamingText());
  memory.streamingTextBackfillRuns = false;
  if (!snapshot || !isCurrent() || memory.committedStreamCount !== commits) return;

  const longer = (fetched: string, held: string) => (fetched.length >= held.length ? fetched : held);
  set({
    streamingContent: longer(snapshot.content, get().streamingContent),
    streamingThinking: longer(snapshot.thinking, get().streamingThinking),
  });
}
