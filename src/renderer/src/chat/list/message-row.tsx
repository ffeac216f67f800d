import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { splitClaudeCliMarkers } from "@renderer/transcript/claude-cli-markers";
import { nextTask } from "@renderer/util/time-slices";
import { useMemo, useSyncExternalStore } from "react";
import { retryMessage } from "../messages/message-actions";
import { MessageBubble } from "../messages/message-bubble";
import type { PreparedMessage } from "../messages/message-grouping";
import { StreamingBubble } from "../messages/streaming-bubble";

/** However fast the deltas come, the text is redrawn no more often than this. */
const REDRAW_MS = 30;
/** A growing table is drawn as a whole each time. The longer that takes, the longer the window is left to the user. */
const REST_PER_DRAWING = 3;
const LONGEST_REST_MS = 2000;

function subscribePaced(notify: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let rest = REDRAW_MS;

  async function redraw() {
    timer = undefined;
    const begunAt = performance.now();
    notify();
    await nextTask();
    const needed = (performance.now() - begunAt) * REST_PER_DRAWING;
    rest = Math.min(Math.max(REDRAW_MS, needed), LONGEST_REST_MS);
  }

  const unsubscribe = useAppStore.subscribe(() => {
    timer ??= setTimeout(redraw, rest);
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}

const subscribeToNothing = () => () => {};

function usePaced<Value>(live: boolean, select: (state: AppState) => Value): Value | undefined {
  return useSyncExternalStore(live ? subscribePaced : subscribeToNothing, () =>
    live ? select(useAppStore.getState()) : undefined,
  );
}

/**
 * The live answer is a row like the others, so that it keeps its elements when it is committed. It is the only
 * reader of the streaming buffers: a delta redraws nothing else.
 */
export function MessageRow({ message, live }: { message: PreparedMessage; live: boolean }) {
  const content = usePaced(live, (state) => state.streamingContent) ?? "";
  const thinking = usePaced(live, (state) => state.streamingThinking) ?? "";
  const toolCalls = usePaced(live, (state) => state.streamingToolCalls);
  const provider = usePaced(live, (state) => state.sessionState?.model?.provider);
  const split = useMemo(() => splitClaudeCliMarkers(content, provider, true), [content, provider]);
  if (!toolCalls) return <MessageBubble message={message} onRetry={retryMessage} />;

  return (
    <MessageBubble
      message={{ ...message, content: split.content }}
      live={
        <StreamingBubble
          content={split.content}
          thinking={thinking}
          toolCalls={toolCalls}
          markerCalls={split.toolCalls}
        />
      }
    />
  );
}
