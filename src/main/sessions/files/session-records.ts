/*
 * Recognises single records of a session file and takes the header or the user's text out of them.
 * The functions keep no state and answer a line or record of the wrong shape with null, undefined
 * or false instead of throwing. The exception is the content test, which counts what it doesn't
 * know as content.
 */
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

export interface SessionHeader {
  id: string;
  parentSession: string | null;
  cwd: string | null;
}

const METADATA_ENTRY_TYPES = new Set<unknown>([
  "session",
  "model_change",
  "thinking_level_change",
  "session_info",
  "title",
  "label",
]);

/** Whatever isn't known to be metadata is content, so a change of format never makes a session look empty. */
export function isContentRecord(record: unknown): boolean {
  if (!isObject(record)) return true;
  const isExit = record.type === "custom" && record.customType === "session_exit";
  return !isExit && !METADATA_ENTRY_TYPES.has(record.type);
}

export function isUserMessageRecord(
  record: unknown,
): record is { id?: unknown; message: { content?: unknown } } {
  return (
    isObject(record) &&
    record.type === "message" &&
    isObject(record.message) &&
    record.message.role === "user"
  );
}

function contentText(content: unknown): string {
  if (isString(content)) return content.trim();
  if (!Array.isArray(content)) return "";
  // Parts that aren't text are dropped before joining: text "a", an image and text "b" give "a b".
  const texts = content
    .filter(isObject)
    .flatMap(({ type, text }) => (type === "text" && isString(text) ? [text] : []));
  return texts.join(" ").trim();
}

export function userMessageText(record: unknown): string | null {
  // Blank text becomes null too, so callers need to test for only one kind of nothing.
  return (isUserMessageRecord(record) && contentText(record.message.content)) || null;
}

/** Looking for the type word first spares parsing the long lines, which are nearly all of a file. */
export function recordOfType(line: string, type: string): Record<string, unknown> | undefined {
  // The quoted word may also turn up inside some other record, so a hit only earns a parse, and
  // the parsed `type` decides.
  const record = line.includes(`"${type}"`) ? parseJson(line.trim()) : undefined;
  return isObject(record) && record.type === type ? record : undefined;
}

export function sessionHeaderFromLine(line: string): SessionHeader | null {
  const { id, parentSession, cwd } = recordOfType(line, "session") ?? {};
  if (!isString(id)) return null;
  return {
    id,
    parentSession: isString(parentSession) ? parentSession : null,
    cwd: isString(cwd) && cwd ? cwd : null,
  };
}
