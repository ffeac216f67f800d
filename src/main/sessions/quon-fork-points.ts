import { stat } from "node:fs/promises";
import type { ForkPoint } from "@shared/sessions/fork-point";
import { isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { createFileCache } from "./files/file-cache";
import { streamLines } from "./files/session-lines";
import { isUserMessageRecord, userMessageText } from "./files/session-records";
import { FORK_POINTS_CACHE_MAX } from "./limits";

/** Engines write records compactly, so no other line needs parsing. */
const USER_ROLE_MARKER = '"role":"user"';

function forkPointFromLine(line: string): ForkPoint | null {
  const record = line.includes(USER_ROLE_MARKER) ? parseJson(line) : undefined;
  if (!isUserMessageRecord(record) || !isString(record.id) || !record.id) return null;
  const text = userMessageText(record);
  return text === null ? null : { entryId: record.id, text };
}

async function readForkPoints(sessionPath: string): Promise<ForkPoint[]> {
  const points: ForkPoint[] = [];
  for await (const line of streamLines(sessionPath)) {
    const point = forkPointFromLine(line);
    if (point) points.push(point);
  }
  return points;
}

const cachedForkPoints = createFileCache(FORK_POINTS_CACHE_MAX, readForkPoints);

/** The Quon engine has no command that lists its fork points, so they are read from the file. Never fails. */
export async function readForkPointsCached(sessionPath: string): Promise<ForkPoint[]> {
  try {
    const { mtimeMs, size } = await stat(sessionPath);
    return await cachedForkPoints(sessionPath, `${mtimeMs} ${size}`);
  } catch {
    return [];
  }
}
