/*
 * Keeps a subagent's transcript up to date while the chat is visible. One effect fetches a page,
 * gives the reply to the reducer, shows the resulting view and sets a timer if another fetch is
 * wanted. The state and its cursor live in a ref, so they outlast hiding the chat. A status found
 * in a reply goes back to the store.
 */
import { useAppStore } from "@renderer/store/app-store";
import { useChatVisible } from "@renderer/store/interface/visibility";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { SubagentTask } from "@shared/subagents/subagent-task";
import { transcriptError } from "@shared/subagents/transcript";
import type { TranscriptRef } from "@shared/subagents/transcript-ref";
import { useEffect, useRef, useState } from "react";
import {
  initialTranscriptState,
  reduceTranscript,
  type TranscriptState,
  type TranscriptView,
  transcriptFetchAllowed,
  transcriptPollMs,
  transcriptStatusUpdate,
} from "./transcript-state";

async function fetchPage(ref: TranscriptRef, cursor: number) {
  const runtimeId = useAppStore.getState().activeSessionRuntimeId;
  if (!runtimeId) return transcriptError("unavailable");
  return oruDesktop.subagents.getTranscript(runtimeId, ref, cursor).catch(() => transcriptError("failed"));
}

/** A row's transcript, fetched while the chat is on screen. Each request waits for the reply before it. */
export function useSubagentTranscript({ id, status, transcriptRef }: SubagentTask): TranscriptView {
  const running = status === "running";
  const chatVisible = useChatVisible();
  // Every report makes a new row, with an equal reference.
  const refText = JSON.stringify(transcriptRef);
  const [view, setView] = useState(() => initialTranscriptState(transcriptRef, running).view);
  const guard = useStaleGuard();
  const kept = useRef<{ key: string; state: TranscriptState }>(null);

  useEffect(() => {
    // Begun before the early return below, so hiding the chat also makes a reply under way stale.
    const isLatest = guard.begin();
    const ref: TranscriptRef = JSON.parse(refText);
    const key = `${id}|${refText}`;
    // No fetch follows a progress view, so the end of the run has to rebuild it: with `running`
    // false the same reference gives `unavailable`.
    if (kept.current?.key !== key || (kept.current.state.view.kind === "progress" && !running)) {
      kept.current = { key, state: initialTranscriptState(ref, running) };
      setView(kept.current.state.view);
    }
    if (!transcriptFetchAllowed(ref, running, chatVisible)) return;

    const own = kept.current;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let fetchesAfterEnd = 0;
    async function fetchNext() {
      const result = await fetchPage(ref, own.state.cursor);
      // Clearing the timer can't call back a request under way. Its reply is dropped with the
      // cursor unmoved, so the next fetch asks for the same page.
      if (!isLatest()) return;
      own.state = reduceTranscript(own.state, result, running);
      setView(own.state.view);
      // Counted before the delay is worked out: with a limit of 3, the third fetch after the end
      // is the last, even without a final output.
      if (!running) fetchesAfterEnd++;
      const delay = transcriptPollMs(ref, running, own.state, fetchesAfterEnd);
      if (delay !== null) timer = setTimeout(fetchNext, delay);
      const reported = transcriptStatusUpdate(ref, result);
      if (reported) useAppStore.getState().setSubagentTaskStatus(id, reported);
    }
    void fetchNext();
    return () => clearTimeout(timer);
  }, [id, refText, running, chatVisible, guard]);

  return view;
}
