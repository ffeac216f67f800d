/*
 * Limits the size of a conversation in two ways: long texts and huge images within each message
 * are cut, and only the latest messages are kept. The trimming works on copies, so the messages
 * passed in stay as they were, and values of an unexpected shape pass through.
 */
import type { AgentMessage } from "@shared/engine/messages";
import type { MessagesResponse } from "@shared/sessions/types";
import { isObject, isString } from "@shared/util/guards";

const MAX_MESSAGES = 150;
const MAX_CONTENT_CHARS = 80_000;
const MAX_IMAGE_CHARS = 2_000_000;

type Trim = (value: unknown) => unknown;

/** Cuts an overlong text and ends it with a note on how much was removed. */
function cutWith(note: (removed: number) => string): Trim {
  // A text of 80,005 characters keeps 80,000 and notes 5 removed. The note comes on top, so the
  // result is slightly longer than the limit.
  return (value) =>
    isString(value) && value.length > MAX_CONTENT_CHARS
      ? value.slice(0, MAX_CONTENT_CHARS) + note(value.length - MAX_CONTENT_CHARS)
      : value;
}

const cutContent = cutWith((removed) => `\n\n… truncated ${removed} characters for UI performance`);
const cutResult = cutWith((removed) => `\n\n… truncated ${removed} characters`);
const cutBriefly = cutWith(() => "…");

/** A copy of a record with the named fields trimmed; any other value passes. */
function trimFields<Value>(value: Value, trims: Record<string, Trim>): Value {
  if (!isObject(value)) return value;
  // Fields the record lacks are left out, so that none is added as undefined.
  const trimmed = Object.entries(trims).flatMap(([field, trim]) =>
    field in value ? [[field, trim(value[field])]] : [],
  );
  return { ...value, ...Object.fromEntries(trimmed) };
}

function trimBlock(block: unknown): unknown {
  const trimmed = trimFields(block, { text: cutContent });
  const isHugeImage =
    isObject(trimmed) &&
    trimmed.type === "image" &&
    isString(trimmed.data) &&
    trimmed.data.length > MAX_IMAGE_CHARS;
  // Image data can't be shortened like text, so it is dropped whole. The block keeps its place and
  // its other fields, and is marked.
  return isHugeImage ? { ...trimmed, data: "", _omitted: true } : trimmed;
}

/**
 * Arguments that aren't a string pass uncut.
 */
const trimToolCall: Trim = (call) => trimFields(call, { arguments: cutBriefly, result: cutResult });

/** One engine message, cut to a size the page can show. */
export function trimMessagePayload(message: AgentMessage): AgentMessage {
  return trimFields(message, {
    content: (content) => (Array.isArray(content) ? content.map(trimBlock) : cutContent(content)),
    toolCalls: (calls) => (Array.isArray(calls) ? calls.map(trimToolCall) : calls),
    result: cutResult,
    thinking: cutBriefly,
  });
}

export function trimGetMessagesResponse(response: MessagesResponse): MessagesResponse {
  const messages = response.data?.messages;
  if (!Array.isArray(messages)) return response;
  // Of 200 messages the last 150 stay, with `truncatedFromStart` true and a total of 200. Exactly
  // 150 don't count as truncated.
  const data = {
    ...response.data,
    messages: messages.slice(-MAX_MESSAGES).map(trimMessagePayload),
    truncatedFromStart: messages.length > MAX_MESSAGES,
    totalMessageCount: messages.length,
  };
  return { ...response, data };
}
