// From what the engine printed to one clean line.
import { GIT_COMMIT_MESSAGE_CONFIG } from "@shared/git/types";
import { isObject, isString } from "@shared/util/guards";
import { generationFailed } from "./generation-error";

type JsonObject = Record<string, unknown>;

/**
 * Goes into character classes below, so a character added here must not have a special meaning
 * there.
 */
const QUOTES = "\"'`*";

function truncateAtWord(text: string, max: number): string {
  if (text.length <= max) return text;
  // Not half of a character.
  const start = text.slice(0, max).replace(/\p{Surrogate}$/u, "");
  const lastBlank = start.lastIndexOf(" ");
  // With a limit of 72, a blank at 60 ends the text there. If the last blank is at 20, a cut would
  // lose too much, so the word is broken at 72 instead.
  return (lastBlank > max / 2 ? start.slice(0, lastBlank) : start).trimEnd();
}

export function normalizeCommitSubject(text: string): string {
  const lines = text.split("\n").map((line) => line.trim());
  // The order matters, as each step bares the start for the next: "- Subject: `fix: typo`" loses
  // its bullet, then its label, then its quotes, and "fix: typo" remains.
  const subject = (lines.find((line) => line !== "" && !line.startsWith("```")) ?? "")
    .replace(/(?=\p{ASCII})\p{Cc}/gu, " ")
    .replace(/^[-*>#]+\s+/, "")
    .replace(/^(commit\s+message|commit\s+subject|subject)\s*:\s*/i, "")
    .replace(new RegExp(`^[${QUOTES}]+|(?<![${QUOTES}])[${QUOTES}]+$`, "g"), "")
    .replace(/\s+/g, " ")
    .trim();
  if (!subject) throw generationFailed("empty answer");
  return truncateAtWord(subject, GIT_COMMIT_MESSAGE_CONFIG.maxSuggestionLength);
}

/**
 * The same answer may come in both kinds of event. That does no harm, as the reader takes only the
 * last one.
 */
function finishedMessages({ type, message, messages }: JsonObject): unknown[] {
  if (type === "message_end") return [message];
  return type === "agent_end" && Array.isArray(messages) ? messages : [];
}

/** The subject in the last finished answer among the engine's events. */
export function readCommitSubject(events: JsonObject[]): string {
  const answer = events
    .flatMap(finishedMessages)
    .filter(isObject)
    .findLast(({ role }) => role === "assistant");
  if (!answer) throw generationFailed("no assistant message");
  const { content, stopReason = "stop" } = answer;
  // A missing reason counts as "stop". Any other one means that the text may be cut off, so it is
  // not used.
  if (stopReason !== "stop") throw generationFailed("incomplete assistant answer");
  const blocks = Array.isArray(content) ? content.filter(isObject) : [{ type: "text", text: content }];
  if (blocks.some(({ type }) => type === "toolCall")) throw generationFailed("unexpected tool call");
  // Blocks of other types add nothing to the text. If no text is left, normalizing fails with
  // "empty answer".
  return normalizeCommitSubject(
    blocks.map(({ type, text }) => (type === "text" && isString(text) ? text : "")).join(""),
  );
}
