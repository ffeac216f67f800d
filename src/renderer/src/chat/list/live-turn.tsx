import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { useSyncExternalStore } from "react";
import { StreamingBubble } from "../messages/streaming-bubble";

/** However fast the deltas come, the text is redrawn no more often than this. */
const REDRAW_MS = 30;

function subscribePaced(notify: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const unsubscribe = useAppStore.subscribe((state, before) => {
    // What has just become a message must leave the live bubble in the same frame.
    if (state.messages !== before.messages) return notify();
    timer ??= setTimeout(() => {
      timer = undefined;
      notify();
    }, REDRAW_MS);
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}

function usePaced<Value>(select: (state: AppState) => Value): Value {
  return useSyncExternalStore(subscribePaced, () => select(useAppStore.getState()));
}

/** The only reader of the streaming buffers, so that a delta redraws nothing else. */
export function LiveTurn() {
  const content = usePaced((state) => state.streamingContent);
  const thinking = usePaced((state) => state.streamingThinking);
  const toolCalls = usePaced((state) => state.streamingToolCalls);
  return <StreamingBubble content={content} thinking={thinking} toolCalls={toolCalls} />;
}
