import { type Dirent, statSync } from "node:fs";
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { SESSION_FILE_EXTENSION } from "@shared/sessions/session-id";
import { createSerialQueue } from "@shared/util/serial-queue";
import { FILE_TIMES_PER_TURN } from "../limits";

export interface SessionFile {
  path: string;
  modifiedAt: number;
}

const enqueueBatch = createSerialQueue();

export const isSessionFile = (entry: Dirent) => entry.isFile() && entry.name.endsWith(SESSION_FILE_EXTENSION);

async function list(directory: string, wanted: (entry: Dirent) => boolean): Promise<string[]> {
  const entries = await readdir(directory, { withFileTypes: true }).catch(() => []);
  return entries.filter(wanted).map(({ name }) => join(directory, name));
}

export const subdirectories = (directory: string) => list(directory, (entry) => entry.isDirectory());

/** Only the files directly inside: deeper ones are the runs of subagents. */
export const sessionFilePaths = (directory: string) => list(directory, isSessionFile);

export function timedFile(path: string): SessionFile | undefined {
  try {
    return { path, modifiedAt: statSync(path).mtimeMs };
  } catch {
    return undefined;
  }
}

/**
 * A listing needs the times of thousands of files, and handing each to the thread pool costs more than reading it.
 * So they are read directly, one small batch for each turn of the event loop, whoever asks.
 */
export async function timedFiles(paths: readonly string[]): Promise<SessionFile[]> {
  const batches: (SessionFile | undefined)[][] = [];
  for (let start = 0; start < paths.length; start += FILE_TIMES_PER_TURN) {
    const batch = paths.slice(start, start + FILE_TIMES_PER_TURN);
    batches.push(await enqueueBatch(() => nextTurn().then(() => batch.map(timedFile))));
  }
  return batches.flat().filter((file) => file !== undefined);
}

export const projectSessionFiles = (directory: string) => sessionFilePaths(directory).then(timedFiles);

export const newestFirst = (a: SessionFile, b: SessionFile) => b.modifiedAt - a.modifiedAt;
