import { existsSync, renameSync } from "node:fs";
import { link, lstat, readFile, rename } from "node:fs/promises";
import { createEmitter } from "@shared/util/emitter";

/** Of each file that was set aside: its path, and where it is now. */
export const damagedFiles = createEmitter<[path: string, copy: string]>();

const copyOf = (path: string) => `${path}.broken-${Date.now()}`;

/** Makes room for something new. Files that belong to it, named like it with another ending, stay with it. */
export function setAsideFile(path: string, endings: string[] = []): void {
  const copy = copyOf(path);
  for (const ending of ["", ...endings])
    if (existsSync(path + ending)) renameSync(path + ending, copy + ending);
  damagedFiles.emit(path, copy);
}

/** Keeps what nobody could read under another name, before something new takes the place. */
export async function setAsideUnless(isSound: (text: string) => boolean, path: string): Promise<void> {
  const status = await lstat(path).catch(() => null);
  if (!status?.isFile() || status.size === 0) return;
  const text = await readFile(path, "utf8").catch(() => null);
  if (text !== null && isSound(text)) return;
  const copy = copyOf(path);
  // Where there are no links, there is a moment without the file; it could not be read anyway.
  await link(path, copy).catch(() => rename(path, copy));
  damagedFiles.emit(path, copy);
}
