import type { AgentMessage } from "@shared/engine/messages";
import { isFailedAnswer } from "@shared/sessions/failed-answer";
import { stringOf } from "@shared/util/loose";
import { engineErrorText } from "./system-lines";

/** The error line of an answer that failed. When a provider rejects a request outright, it is all there is to show. */
export function turnErrorText(answer: AgentMessage): string | undefined {
  return isFailedAnswer(answer) ? engineErrorText(stringOf(answer.errorMessage) ?? "") : undefined;
}
