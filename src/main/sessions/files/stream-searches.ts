/*
 * Reads a session file line by line to find its last name, its first user text or whether it holds
 * content. The name search has to reach the end of the file, as a later rename replaces an earlier
 * one. The other two stop at the first line that settles the matter or when the byte budget is
 * spent.
 */
import type { SessionContentState } from "@shared/sessions/types";
import { parseJson } from "@shared/util/json";
import { STREAM_BUDGET_BYTES } from "../limits";
import { streamLines } from "./session-lines";
import { sessionInfoNameFromLine } from "./session-name";
import { isContentRecord, sessionHeaderFromLine, userMessageText } from "./session-records";

// The fallbacks for what the head and the tail of a large file don't tell. None of them fails.

const storedBytes = (line: string) => Buffer.byteLength(line) + 1;

export async function streamLatestName(path: string): Promise<string | null> {
  let latest: string | null = null;
  try {
    for await (const line of streamLines(path)) {
      const name = sessionInfoNameFromLine(line);
      if (name !== undefined) latest = name;
    }
    return latest;
  } catch {
    // A name found before the failure is dropped, since a later rename may have gone unread.
    return null;
  }
}

export async function streamFirstUserMessage(path: string): Promise<string | null> {
  let bytes = 0;
  try {
    for await (const line of streamLines(path)) {
      // Blank lines count as well: one byte each, for the line break that `streamLines` strips.
      bytes += storedBytes(line);
      const text = userMessageText(parseJson(line));
      if (text || bytes >= STREAM_BUDGET_BYTES) return text;
    }
    return null;
  } catch {
    return null;
  }
}

export async function inspectSessionContent(path: string): Promise<SessionContentState> {
  let bytes = 0;
  let sawHeader = false;
  try {
    for await (const line of streamLines(path)) {
      bytes += storedBytes(line);
      if (!line) continue;
      if (sessionHeaderFromLine(line)) {
        sawHeader = true;
        continue;
      }
      const record = parseJson(line);
      if (record === undefined) return "unknown";
      if (isContentRecord(record)) return "non-empty";
      if (bytes >= STREAM_BUDGET_BYTES) return "unknown";
    }
    // A file with no lines, or without a header, isn't called empty.
    return sawHeader ? "empty" : "unknown";
  } catch {
    return "unknown";
  }
}
