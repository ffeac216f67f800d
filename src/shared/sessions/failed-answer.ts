import { stringOrEmpty } from "@shared/util/loose";
import type { AgentMessage } from "../engine/messages";
import { isStoppedAnswer } from "./stopped-answer";

/** What engines record when the user stops an answer; it is no error. */
const GENERIC_ABORT_MESSAGES = ["", "Request was aborted", "Interrupted by user"];

/** The provider refused it, or it broke off. */
export function isFailedAnswer(answer: AgentMessage): boolean {
  if (answer.stopReason === "error") return true;
  return isStoppedAnswer(answer) && !GENERIC_ABORT_MESSAGES.includes(stringOrEmpty(answer.errorMessage));
}
