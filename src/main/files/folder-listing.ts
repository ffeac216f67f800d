import type { Dirent } from "node:fs";
import { readdir } from "node:fs/promises";
import { join, sep } from "node:path";
import { errorCode } from "@shared/util/errors";
import type { IgnoreRule } from "./ignore-rule";

export interface FilePlace {
  name: string;
  path: string;
  /** Joined with "/" on every platform. */
  relativePath: string;
}

export function placeIn(folder: FilePlace, name: string): FilePlace {
  if (!folder.relativePath) return { name, path: join(folder.path, name), relativePath: name };
  // Below the root a path is normal already, and `join` would go through it again for every file.
  return { name, path: folder.path + sep + name, relativePath: `${folder.relativePath}/${name}` };
}

/** A failure of the file system (a dangling link, no permission, a stale mount) costs one entry; any other is a fault. */
export function skipUnlistable(error: unknown): never[] {
  if (errorCode(error) === undefined) throw error;
  return [];
}

/** In the file system's order; none for a folder that can't be read. */
export async function listEntries(folder: string, depth: number, isIgnored: IgnoreRule): Promise<Dirent[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(skipUnlistable);
  return entries.filter((entry) => !isIgnored(entry.name, depth));
}
