import { randomUUID } from "node:crypto";
import { hasExtensionCommand } from "@main/engine/command-catalog";
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import {
  buildInspectCommand,
  type InspectReply,
  ORU_INSPECT_COMMAND,
  ORU_INSPECT_TIMEOUT_MS,
  ORU_INSPECT_WIDGET_KEY,
  parseInspectReply,
} from "@shared/subagents/inspect";
import {
  type SubagentTranscriptResult,
  type TranscriptErrorCode,
  transcriptError,
} from "@shared/subagents/transcript";
import type { AsyncTranscriptRef } from "@shared/subagents/transcript-ref";

const INSPECT_NOT_FOUND_CODES = ["not_found", "stale"];
const INSPECT_PERMANENT_CODES = ["invalid_request", "foreign_session", "no_active_session"];

/** A background run of the subagent extension: its inspect command goes out as a prompt and answers in a widget. */
export async function fetchInspectTranscript(
  engine: OruRpcManager,
  ref: AsyncTranscriptRef,
  timeoutMs = ORU_INSPECT_TIMEOUT_MS,
): Promise<SubagentTranscriptResult> {
  const requestId = randomUUID();
  const message = buildInspectCommand(requestId, ref);
  if (!message || !(await hasExtensionCommand(engine, ORU_INSPECT_COMMAND)))
    return transcriptError("unavailable");

  return new Promise((resolve) => {
    // The widget can arrive before the prompt's response.
    const unsubscribe = engine.onEvent("extension_ui_request", (request) => {
      if (request.method !== "setWidget" || request.widgetKey !== ORU_INSPECT_WIDGET_KEY) return;
      const reply = parseInspectReply(request.widgetLines);
      if (reply?.requestId === requestId) finish(transcriptOf(reply));
    });
    const timer = setTimeout(() => finish(transcriptError("timeout")), timeoutMs);
    const fail = () => finish(transcriptError("failed"));
    engine.sendCommand({ type: "prompt", message }).then(({ success }) => success || fail(), fail);

    function finish(result: SubagentTranscriptResult) {
      clearTimeout(timer);
      unsubscribe();
      resolve(result);
    }
  });
}

function transcriptOf({ errorCode, requestId: _id, ...run }: InspectReply): SubagentTranscriptResult {
  return errorCode ? transcriptError(inspectErrorCode(errorCode)) : { kind: "lines", ...run };
}

function inspectErrorCode(code: string): TranscriptErrorCode {
  if (INSPECT_PERMANENT_CODES.includes(code)) return "unavailable";
  return INSPECT_NOT_FOUND_CODES.includes(code) ? "not-found" : "failed";
}
