import type { AgentMessage } from "@shared/engine/messages";
import { isStoppedAnswer } from "@shared/sessions/stopped-answer";
import { stringOf } from "@shared/util/loose";
import { engineErrorText } from "./system-lines";

/** What engines record when the user stops an answer; it is no error. */
const GENERIC_ABORT_MESSAGES = new Set(["", "Request was aborted", "Interrupted by user"]);

/** The error line of an answer that failed. When a provider rejects a request outright, it is all there is to show. */
export function turnErrorText(answer: AgentMessage): string | undefined {
  const reason = stringOf(answer.errorMessage) ?? "";
  const failed =
    answer.stopReason === "error" || (isStoppedAnswer(answer) && !GENERIC_ABORT_MESSAGES.has(reason));
  return failed ? engineErrorText(reason) : undefined;
}
