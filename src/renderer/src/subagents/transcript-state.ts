import type { ChatMessage } from "@renderer/transcript/chat-types";
import { parseAgentMessage } from "@renderer/transcript/message-parsing";
import type { InspectLine } from "@shared/subagents/inspect";
import {
  appendCapped,
  ORU_INSPECT_POLL_MS,
  QUON_TRANSCRIPT_POLL_MS,
  type SubagentTranscriptResult,
} from "@shared/subagents/transcript";
import type { TranscriptRef } from "@shared/subagents/transcript-ref";

/** A background run's final output can come a little after its end. */
const MAX_FETCHES_AFTER_END = 3;

export type TranscriptView =
  | { kind: "loading" | "unavailable" | "progress" }
  | { kind: "messages"; messages: ChatMessage[]; refreshFailed: boolean }
  | { kind: "lines"; lines: InspectLine[]; finalOutput?: string; refreshFailed: boolean };

export interface TranscriptState {
  view: TranscriptView;
  cursor: number;
  /** No further fetch will help. */
  settled: boolean;
}

type Result<Kind> = Extract<SubagentTranscriptResult, { kind: Kind }>;

function initialView(ref: TranscriptRef, running: boolean): TranscriptView {
  if (ref.kind === "none") return { kind: "unavailable" };
  if (ref.kind === "oru-foreground" && !ref.sessionFile)
    return { kind: running ? "progress" : "unavailable" };
  return { kind: "loading" };
}

export function initialTranscriptState(ref: TranscriptRef, running: boolean): TranscriptState {
  return { view: initialView(ref, running), cursor: 0, settled: false };
}

/** Whatever was fetched so far: an error while the subagent ran says nothing about the time after. */
export function transcriptFetchAllowed(ref: TranscriptRef, running: boolean, chatVisible: boolean): boolean {
  return chatVisible && initialView(ref, running).kind === "loading";
}

function sameInspectLines(a: InspectLine[], b: InspectLine[]): boolean {
  const fields = ["role", "kind", "text", "name", "isError"] as const;
  return (
    a.length === b.length &&
    a.every((line, index) => fields.every((field) => line[field] === b[index]?.[field]))
  );
}

function withMessages(view: TranscriptView, { messages, reset }: Result<"messages">): TranscriptView {
  const page = messages.flatMap((message) => parseAgentMessage(message) ?? []);
  const earlier = view.kind === "messages" && !reset ? view : undefined;
  if (earlier && !earlier.refreshFailed && page.length === 0) return view;
  return { kind: "messages", messages: appendCapped(earlier?.messages ?? [], page), refreshFailed: false };
}

function withLines(view: TranscriptView, { lines, finalOutput }: Result<"lines">): TranscriptView {
  const shown = view.kind === "lines" && !view.refreshFailed ? view : undefined;
  if (shown && shown.finalOutput === finalOutput && sameInspectLines(shown.lines, lines)) return view;
  return { kind: "lines", lines, finalOutput, refreshFailed: false };
}

function withError(view: TranscriptView, { code }: Result<"error">, running: boolean): TranscriptView {
  if ("refreshFailed" in view) return { ...view, refreshFailed: true };
  const mayPass = running && (code === "failed" || code === "timeout");
  return mayPass ? view : { kind: "unavailable" };
}

/** The view stays the same object when a result brings no news, so that polling redraws nothing. */
export function reduceTranscript(
  state: TranscriptState,
  result: SubagentTranscriptResult,
  running: boolean,
): TranscriptState {
  switch (result.kind) {
    case "messages":
      return { ...state, view: withMessages(state.view, result), cursor: result.nextCursor };
    case "lines":
      return { ...state, view: withLines(state.view, result) };
    case "error": {
      const settled = state.settled || result.code === "unavailable";
      return { ...state, view: withError(state.view, result, running), settled };
    }
  }
}

/** A reply's status is that of the whole run, so the row of a single step never takes it. */
export function transcriptStatusUpdate(ref: TranscriptRef, result: SubagentTranscriptResult) {
  return result.kind === "lines" && ref.kind === "oru-async" && !ref.childId ? result.status : undefined;
}

/** How long to wait before the next fetch; null when none is wanted. */
export function transcriptPollMs(
  ref: TranscriptRef,
  running: boolean,
  { view, settled }: TranscriptState,
  fetchesAfterEnd: number,
): number | null {
  if (settled) return null;
  if (ref.kind === "quon") return running ? QUON_TRANSCRIPT_POLL_MS : null;
  const awaitsOutput = view.kind === "lines" && !view.finalOutput && fetchesAfterEnd < MAX_FETCHES_AFTER_END;
  return ref.kind === "oru-async" && (running || awaitsOutput) ? ORU_INSPECT_POLL_MS : null;
}
