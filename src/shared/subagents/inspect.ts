/*
 * Builds the command that asks for the transcript of a background run or one of its children, and
 * reads the reply from the widget's lines. The request id goes out as the command's first argument
 * and is required in the reply, so that an answer can be matched to its question. Parts of a reply
 * that can't be read are left out one by one.
 */
import { listOf, recordOf } from "@shared/util/loose";
import { knownFields } from "@shared/util/records";
import { firstText } from "./reported-values";
import { normalizeSubagentStatus, type SubagentStatus } from "./subagent-task";
import type { AsyncTranscriptRef } from "./transcript-ref";
import { readWidgetRecord } from "./widget-line";

// The Oru subagent extension shows a background run through a command that answers in a widget.

export const ORU_INSPECT_COMMAND = "/subagents-inspect-rpc";
export const ORU_INSPECT_WIDGET_KEY = "subagent-inspect";
const ORU_INSPECT_WIDGET_PREFIX = "ORU_SUBAGENT_INSPECT_JSON:";
const ORU_INSPECT_REPLY_KIND = "oru-subagents.inspect-reply";
export const ORU_INSPECT_TIMEOUT_MS = 5000;

const INSPECT_LINES = 200;
const LINE_KINDS = ["text", "toolCall", "toolResult"] as const;

export interface InspectLine {
  role: string;
  kind: (typeof LINE_KINDS)[number];
  text: string;
  name?: string;
  isError?: true;
}

export interface InspectReply {
  requestId: string;
  status?: SubagentStatus;
  finalOutput?: string;
  errorCode?: string;
  lines: InspectLine[];
}

/** Undefined when a part could not survive the extension, which splits its arguments at white space. */
export function buildInspectCommand(
  requestId: string,
  { asyncId, childId }: AsyncTranscriptRef,
): string | undefined {
  const parts = childId === undefined ? [requestId, asyncId] : [requestId, asyncId, childId];
  // An id such as "run 7" would arrive as two arguments and shift those after it; an empty id
  // fails the pattern too.
  if (!parts.every((part) => /^\S+$/.test(part))) return undefined;
  return [ORU_INSPECT_COMMAND, ...parts, "--lines", INSPECT_LINES].join(" ");
}

export function parseInspectReply(widgetLines: unknown): InspectReply | undefined {
  const reply = readWidgetRecord(widgetLines, ORU_INSPECT_WIDGET_PREFIX, ORU_INSPECT_REPLY_KIND);
  const requestId = firstText(reply?.requestId);
  if (!reply || !requestId) return undefined;
  // A message that can't be parsed becomes an empty array, so `flatMap` drops it and keeps the
  // order of the others.
  return {
    requestId,
    ...knownFields({
      status: normalizeSubagentStatus(reply.status),
      finalOutput: firstText(reply.finalOutput),
      errorCode: firstText(recordOf(reply.error).code),
    }),
    lines: listOf(reply.messages).flatMap((message) => parseInspectLine(recordOf(message)) ?? []),
  };
}

function parseInspectLine(message: Record<string, unknown>): InspectLine | undefined {
  const kind = LINE_KINDS.find((known) => known === message.kind);
  // An empty text is accepted here, unlike the fields that go through `firstText`.
  if (!kind || typeof message.text !== "string") return undefined;
  return {
    role: firstText(message.role) ?? "assistant",
    kind,
    text: message.text,
    ...knownFields({ name: firstText(message.name) }),
    ...(message.isError === true && { isError: true }),
  };
}
