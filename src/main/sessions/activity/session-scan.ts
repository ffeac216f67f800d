import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import {
  isSessionFile,
  projectSessionFiles,
  type SessionFile,
  subdirectories,
  timedFile,
} from "../files/session-directories";
import { streamLines } from "../files/session-lines";
import { type SessionActivity, tallyLine } from "./session-tally";

// Each reader has a synchronous twin for the last pass of a quit, where nothing can be awaited.

/** Every session file under a directory, the runs of subagents included. */
export async function collectFilesAsync(directory: string): Promise<SessionFile[]> {
  const [files, below] = await Promise.all([projectSessionFiles(directory), subdirectories(directory)]);
  return [files, ...(await Promise.all(below.map(collectFilesAsync)))].flat();
}

export async function readActivityAsync({
  path,
  modifiedAt,
}: SessionFile): Promise<SessionActivity | undefined> {
  const days = {};
  try {
    for await (const line of streamLines(path)) tallyLine(days, line);
    return { filePath: path, mtimeMs: modifiedAt, days };
  } catch {
    return undefined;
  }
}

/** The result of a read, or undefined when it fails. */
export function tryReading<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

export function collectFilesSync(directory: string): SessionFile[] {
  const entries = tryReading(() => readdirSync(directory, { withFileTypes: true })) ?? [];
  return entries.flatMap((entry) => {
    const path = join(directory, entry.name);
    if (entry.isDirectory()) return collectFilesSync(path);
    return (isSessionFile(entry) && timedFile(path)) || [];
  });
}

export function readActivitySync({ path, modifiedAt }: SessionFile): SessionActivity | undefined {
  return tryReading(() => {
    const days = {};
    for (const line of readFileSync(path, "utf8").split("\n")) tallyLine(days, line);
    return { filePath: path, mtimeMs: modifiedAt, days };
  });
}
