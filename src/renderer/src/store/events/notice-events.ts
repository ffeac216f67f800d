/*
 * Reports compactions, automatic retries and command output to the user, as system lines in the
 * chat and, except for command output, as timeline entries. Start and end each add an entry of
 * their own. The ends also refresh the session statistics where the numbers may have moved.
 */
import type { EventOfType } from "@shared/engine/events";
import { t } from "@shared/i18n/translate";
import { stringOf } from "@shared/util/loose";
import { stripAnsi } from "@shared/util/strip-ansi";
import { addSystemLine } from "../chat/system-lines";
import { addToTimeline } from "../chat/timeline-slice";
import type { Store } from "../store";

export function onCompactionStart(store: Store, { reason = "" }: EventOfType<"compaction_start">): void {
  addSystemLine(store, t("store.messages.compactingContext", { reason }));
  addToTimeline(store, { type: "compaction", title: t("timeline.compactionStarted"), status: "running" });
}

export function onCompactionEnd(store: Store, { aborted, result }: EventOfType<"compaction_end">): void {
  // An abort takes precedence over a result. With neither, the chat gets no line, though the
  // timeline still gets its entry.
  if (aborted) addSystemLine(store, t("store.messages.compactionAborted"));
  else if (result) addSystemLine(store, t("store.messages.contextCompacted"));
  addToTimeline(store, { type: "compaction", title: t("timeline.compactionComplete"), status: "success" });
  // The conversation is smaller now, and a long compaction outlasts the refresh that its command asked for.
  void store.get().refreshSessionStats();
}

export function onRetryStart(store: Store, event: EventOfType<"auto_retry_start">): void {
  const { attempt, maxAttempts, errorMessage: detail = "" } = event;
  addSystemLine(store, t("store.messages.retrying", { attempt, maxAttempts, detail }));
  addToTimeline(store, { type: "retry", title: t("timeline.retryAttempt", { attempt }), status: "running" });
}

export function onRetryEnd(store: Store, { success }: EventOfType<"auto_retry_end">): void {
  // When the retries are given up no more output is expected, so the turn stops streaming here.
  // After a success `isStreaming` is left alone, as the answer is still to come.
  if (!success) {
    store.set({ isStreaming: false });
    void store.get().refreshSessionStats();
  }
  addToTimeline(store, {
    type: "retry",
    title: t("timeline.retryComplete"),
    status: success ? "success" : "error",
  });
}

export function onCommandOutput(store: Store, { text }: EventOfType<"command_output">): void {
  // Escape codes go before the blank test, so output made up of colour codes alone adds no line.
  // Other output is passed on untrimmed, which keeps its indentation.
  const output = stripAnsi(stringOf(text) ?? "");
  if (output.trim()) addSystemLine(store, output);
}
