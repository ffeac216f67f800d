import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { readSessionEntries } from "@main/sessions/files/session-lines";
import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { trimMessagePayload } from "@main/sessions/trim-messages";
import type { SessionRuntime } from "@main/workspaces/runtimes/session-runtime";
import type { SubagentList } from "@shared/subagents/channels";
import { tasksFromQuonSubagents } from "@shared/subagents/quon-tasks";
import {
  MAX_TRANSCRIPT_MESSAGES,
  type SubagentTranscriptResult,
  transcriptError,
} from "@shared/subagents/transcript";
import type { TranscriptRef } from "@shared/subagents/transcript-ref";
import { isObject } from "@shared/util/guards";
import { listOf } from "@shared/util/loose";
import { fetchInspectTranscript } from "./inspect-transcript";

const MAX_FOREGROUND_SESSION_BYTES = 8 * 1024 * 1024;

export const NOT_SUPPORTED: SubagentList = { supported: false, tasks: [] };

/** An engine without a list may not report again for long; then those that its tab has followed are at work. */
export async function listSubagents(tab: SessionRuntime): Promise<SubagentList> {
  const { engine } = tab;
  const reply =
    engine.getEngineKind() === "quon"
      ? await engine.sendCommand({ type: "get_subagents" }).catch(() => undefined)
      : undefined;
  return reply?.success
    ? { supported: true, tasks: tasksFromQuonSubagents(reply.data) }
    : { supported: false, tasks: tab.runningSubagents };
}

/** One page of a transcript. Every failure is a reply. */
export async function fetchSubagentTranscript(
  engine: OruRpcManager,
  ref: TranscriptRef,
  cursor: number,
): Promise<SubagentTranscriptResult> {
  switch (ref.kind) {
    case "quon":
      return fetchQuonTranscript(engine, ref.subagentId, cursor);
    case "oru-async":
      return fetchInspectTranscript(engine, ref);
    case "oru-foreground":
      return fetchForegroundTranscript(ref.sessionFile);
    case "none":
      return transcriptError("unavailable");
  }
}

async function fetchQuonTranscript(
  engine: OruRpcManager,
  subagentId: string,
  fromByte: number,
): Promise<SubagentTranscriptResult> {
  const reply = await engine
    .sendCommand({ type: "get_subagent_messages", subagentId, fromByte })
    .catch(() => undefined);
  if (!reply?.success || !isObject(reply.data)) return transcriptError("failed");
  const { messages, nextByte, reset } = reply.data;
  const nextCursor = typeof nextByte === "number" ? nextByte : fromByte;
  return { kind: "messages", messages: shipMessages(listOf(messages)), nextCursor, reset: reset === true };
}

/** A finished subagent's own session file, whole every time. */
async function fetchForegroundTranscript(sessionFile: string | undefined): Promise<SubagentTranscriptResult> {
  if (!sessionFile || !isWithinSessionRoots(sessionFile)) return transcriptError("unavailable");
  const entries = await readSessionEntries(sessionFile, MAX_FOREGROUND_SESSION_BYTES);
  if (!entries) return transcriptError("unavailable");
  const messages = entries.filter(({ type }) => type === "message").map(({ message }) => message);
  return { kind: "messages", messages: shipMessages(messages), nextCursor: 0, reset: true };
}

/** Cut to size, so that one huge transcript cannot stall the page. */
function shipMessages(messages: unknown[]) {
  return messages.filter(isObject).slice(-MAX_TRANSCRIPT_MESSAGES).map(trimMessagePayload);
}
