/*
 * Reads one folder for the picker and sorts its entries into folders and files. A failure to read
 * becomes a flag or an undefined kind instead of an error, so a page can be shown for whatever
 * path was typed.
 */
import { readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import type { FileFilter } from "../desktop-types";

export interface Listing {
  folder: string;
  isReadable: boolean;
  folders: string[];
  files: string[];
}

/**
 * Links are followed, so a link to a folder is a folder and a broken one has no kind. Whatever
 * else exists counts as a file.
 */
export async function kindOf(path: string): Promise<"folder" | "file" | undefined> {
  const stats = await stat(path).catch(() => undefined);
  return stats && (stats.isDirectory() ? "folder" : "file");
}

/**
 * The extensions of all filters count together, in any case: PNG admits photo.png. Without
 * extensions every name is offered.
 */
function isOffered(name: string, filters: FileFilter[]): boolean {
  const extensions = filters.flatMap((filter) => filter.extensions);
  const matches = (extension: string) =>
    extension === "*" || name.toLowerCase().endsWith(`.${extension.toLowerCase()}`);
  return extensions.length === 0 || extensions.some(matches);
}

/** Hidden entries are left out; their path can still be typed. */
export async function listFolder(folder: string, filters: FileFilter[] = []): Promise<Listing> {
  const all = await readdir(folder).catch(() => undefined);
  const names = (all ?? []).filter((name) => !name.startsWith("."));
  // Numbers sort by value, so part2 comes before part10. This must precede the lookup of kinds,
  // which are matched to names by index.
  names.sort(new Intl.Collator(undefined, { numeric: true }).compare);
  const kinds = await Promise.all(names.map((name) => kindOf(join(folder, name))));
  return {
    folder,
    isReadable: all !== undefined,
    folders: names.filter((_, index) => kinds[index] === "folder"),
    files: names.filter((name, index) => kinds[index] === "file" && isOffered(name, filters)),
  };
}
