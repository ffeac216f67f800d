import { isObject, isString } from "@shared/util/guards";
import { stripInjectedPreamble } from "./planning-preamble";

/** A user message at which a session can be forked. */
export interface ForkPoint {
  entryId: string;
  text: string;
}

export function normalizeForkMessages(raw: unknown): ForkPoint[] {
  if (!Array.isArray(raw)) return [];
  return raw.filter(isObject).flatMap((item) => {
    const entryId = item.entryId ?? item.id;
    return isString(entryId) && entryId ? [{ entryId, text: String(item.text ?? item.content ?? "") }] : [];
  });
}

const userWords = (text: string) => stripInjectedPreamble(text).trim();

/** Compaction hides early messages from the chat but not from the fork points, so the lists align at their ends. */
export function forkPointForUserMessage(
  messages: readonly { id: string; role: string; content: string }[],
  messageId: string,
  points: readonly ForkPoint[],
): ForkPoint | undefined {
  const prompts = messages.filter(({ role, content }) => role === "user" && content);
  const index = prompts.findIndex(({ id }) => id === messageId);
  const prompt = prompts[index];
  const point = points[points.length - prompts.length + index];
  return prompt && point && userWords(point.text) === userWords(prompt.content) ? point : undefined;
}
