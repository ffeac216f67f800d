import { isObject } from "@shared/util/guards";

/** The stop reason both engines record for an answer the user interrupted. */
const STOPPED_BY_USER = "aborted";

export function isStoppedAnswer(message: unknown): boolean {
  return isObject(message) && message.role === "assistant" && message.stopReason === STOPPED_BY_USER;
}
