import type { Dirent } from "node:fs";
import { readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import { SESSION_FILE_EXTENSION } from "@shared/sessions/session-id";

export interface SessionFile {
  path: string;
  modifiedAt: number;
}

export const isSessionFile = (entry: Dirent) => entry.isFile() && entry.name.endsWith(SESSION_FILE_EXTENSION);

async function list(directory: string, wanted: (entry: Dirent) => boolean): Promise<string[]> {
  const entries = await readdir(directory, { withFileTypes: true }).catch(() => []);
  return entries.filter(wanted).map(({ name }) => join(directory, name));
}

export const subdirectories = (directory: string) => list(directory, (entry) => entry.isDirectory());

/** Only the files directly inside: deeper ones are the runs of subagents. */
export const sessionFilePaths = (directory: string) => list(directory, isSessionFile);

export function modifiedTime(path: string): Promise<number | undefined> {
  return stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => undefined,
  );
}

export async function projectSessionFiles(directory: string): Promise<SessionFile[]> {
  const paths = await sessionFilePaths(directory);
  const times = await Promise.all(paths.map(modifiedTime));
  return paths.flatMap((path, index) =>
    times[index] === undefined ? [] : [{ path, modifiedAt: times[index] }],
  );
}

export const newestFirst = (a: SessionFile, b: SessionFile) => b.modifiedAt - a.modifiedAt;
