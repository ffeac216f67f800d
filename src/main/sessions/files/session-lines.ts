import { createReadStream } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

const LINE_BREAK = /\r?\n/;

export type SessionEntry = Record<string, unknown>;

/** The entries of a session file's text. A line the engine is still writing is skipped like any broken one. */
export function parseSessionLines(content: string): SessionEntry[] {
  return content.split(LINE_BREAK).map(parseJson).filter(isObject);
}

/** The entries of a session file, or null when it is missing, unreadable or larger than `maxBytes`. */
export async function readSessionEntries(filePath: string, maxBytes: number): Promise<SessionEntry[] | null> {
  try {
    if ((await stat(filePath)).size > maxBytes) return null;
    return parseSessionLines(await readFile(filePath, "utf8"));
  } catch {
    return null;
  }
}

/** The lines of a file of any size, a little at a time, from a byte on. Leaving the loop early closes the file. */
export async function* streamLines(path: string, start = 0): AsyncGenerator<string> {
  let unfinished = "";
  for await (const chunk of createReadStream(path, { encoding: "utf8", start })) {
    const [first, ...others]: [string, ...string[]] = chunk.split("\n");
    unfinished += first;
    for (const next of others) {
      yield unfinished;
      unfinished = next;
    }
  }
  if (unfinished) yield unfinished;
}
