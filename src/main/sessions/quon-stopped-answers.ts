/*
 * Puts stopped answers from a session file back into the engine's list of messages. The file's
 * current branch is read for them, and each one is merged into a copy of the list by its time. A
 * response without messages, a failed read or a branch without such answers returns the response
 * unchanged.
 */
import type { AgentMessage } from "@shared/engine/messages";
import { isStoppedAnswer } from "@shared/sessions/stopped-answer";
import type { MessagesResponse } from "@shared/sessions/types";
import { isObject, isString } from "@shared/util/guards";
import { messagesOnBranch } from "./files/branch";
import { streamLines } from "./files/session-lines";

/** In milliseconds; NaN, which no comparison holds for, when the message has no time. */
function messageTime(message: unknown): number {
  const timestamp = isObject(message) ? message.timestamp : undefined;
  if (typeof timestamp === "number") return timestamp;
  if (!isString(timestamp) || !timestamp.trim()) return Number.NaN;
  // A numeric string such as "1500" is taken as milliseconds; other text is parsed as a date.
  return Number.isFinite(Number(timestamp)) ? Number(timestamp) : Date.parse(timestamp);
}

function restoreStoppedAnswers(
  messages: readonly AgentMessage[],
  answers: readonly AgentMessage[],
): AgentMessage[] {
  const restored = [...messages];
  for (const answer of answers) {
    const time = messageTime(answer);
    // Worked out anew for each answer, because an insertion shifts the indexes.
    const times = restored.map(messageTime);
    const isPresent = restored.some(
      (message, index) => times[index] === time && message.role === "assistant",
    );
    // Anything older than the first timed message is left out. If no message has a time, this
    // compares `time` with itself and is false.
    const isBeforeHistory = time < (times.find(Number.isFinite) ?? time);
    if (!Number.isFinite(time) || isPresent || isBeforeHistory) continue;
    // With messages at 10, 30 and 50, an answer at 40 gets index 2 and lands before 50. An equal
    // time isn't later, so the answer follows that message.
    const later = times.findIndex((other) => other > time);
    restored.splice(later === -1 ? restored.length : later, 0, answer);
  }
  return restored;
}

/** A Quon engine that reloads a session leaves out the answers the user stopped; this puts them back. */
export async function withStoppedAnswers(
  response: MessagesResponse,
  sessionPath: string,
): Promise<MessagesResponse> {
  const messages = response.data?.messages;
  if (!Array.isArray(messages)) return response;
  const answers = await messagesOnBranch(streamLines(sessionPath), (message) =>
    isStoppedAnswer(message) ? message : undefined,
  ).catch(() => []);
  if (answers.length === 0) return response;
  return { ...response, data: { ...response.data, messages: restoreStoppedAnswers(messages, answers) } };
}
