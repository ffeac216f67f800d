/*
 * Reads one tool marker in three steps behind its prefix: name and id by pattern, an optional JSON
 * payload by counting braces, then the closing bracket. It tells a marker that more text may
 * complete from one that can't become valid, because cutMarkers hides the first and leaves the
 * second in the prose.
 */
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

export const MARKER_PREFIX = "[Claude Code · ";

/** `[Claude Code · name #id {payload}]`; id and payload are optional. */
export interface Marker {
  name: string;
  id?: string;
  payload?: Record<string, unknown>;
  /** The position after the closing bracket. */
  end: number;
}

/** Reads the marker whose prefix stands at `start`. "incomplete": the text ends inside it. */
export function scanMarker(text: string, start: number): Marker | "incomplete" | "invalid" {
  const rest = text.slice(start + MARKER_PREFIX.length);
  // For "Read #t1]" the head is "Read #t1", the name "Read" and the id "t1".
  const [head, name, id] = /^([^\s\]]+)(?: #([^\s\]]+))?/.exec(rest) ?? [];
  if (!head || !name) return rest === "" ? "incomplete" : "invalid";

  let tail = rest.slice(head.length);
  // The text stops where an id or a payload could still begin.
  if (tail === " " || (tail === " #" && !id)) return "incomplete";

  let payload: Marker["payload"];
  if (tail.startsWith(" {")) {
    // The end is found by the braces, because a "]" may stand inside the payload.
    const end = jsonObjectEnd(tail, 1);
    if (end === undefined) return "incomplete";
    const parsed = parseJson(tail.slice(1, end));
    if (!isObject(parsed)) return "invalid";
    payload = parsed;
    tail = tail.slice(end);
  }
  if (tail === "") return "incomplete";
  // The tail is a suffix of the text, so it starts at text.length - tail.length; the 1 steps over
  // the bracket.
  return tail.startsWith("]") ? { name, id, payload, end: text.length - tail.length + 1 } : "invalid";
}

/**
 * Braces inside strings don't count, and a backslash skips the next character, so an escaped quote
 * doesn't end its string. In {"a":"}"} the object ends at the second closing brace.
 */
function jsonObjectEnd(text: string, start: number): number | undefined {
  let depth = 0;
  let inString = false;
  for (let index = start; index < text.length; index++) {
    const char = text[index];
    if (char === '"') inString = !inString;
    else if (inString) index += char === "\\" ? 1 : 0;
    else if (char === "{") depth++;
    else if (char === "}" && --depth === 0) return index + 1;
  }
  return undefined;
}
