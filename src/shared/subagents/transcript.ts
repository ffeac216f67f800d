/*
 * Defines what a transcript read can give back: a page of messages with a cursor, inspect lines,
 * or an error code.
 */
import type { InspectLine } from "./inspect";
import type { SubagentStatus } from "./subagent-task";

export const QUON_TRANSCRIPT_POLL_MS = 1000;
export const ORU_INSPECT_POLL_MS = 2000;
export const MAX_TRANSCRIPT_MESSAGES = 500;

/** "unavailable" is final; "not-found" may mean not yet. */
export type TranscriptErrorCode = "unavailable" | "not-found" | "failed" | "timeout";

export type SubagentTranscriptResult =
  | { kind: "messages"; messages: unknown[]; nextCursor: number; reset: boolean }
  | { kind: "lines"; lines: InspectLine[]; finalOutput?: string; status?: SubagentStatus }
  | { kind: "error"; code: TranscriptErrorCode };

export function transcriptError(code: TranscriptErrorCode): SubagentTranscriptResult {
  return { kind: "error", code };
}

export function appendCapped<Item>(
  previous: readonly Item[],
  page: readonly Item[],
  cap = MAX_TRANSCRIPT_MESSAGES,
): Item[] {
  // Drops the oldest first: with a cap of 3, [1, 2] and [3, 4] give [2, 3, 4]. The cap must be
  // above zero, as slice(-0) keeps everything.
  return [...previous, ...page].slice(-cap);
}
