import { existsSync, lstatSync, readdirSync, type Stats } from "node:fs";
import { dirname, join, resolve, sep } from "node:path";
import { WorkspaceContentError } from "@main/content/content-error";
import type { StoreContext } from "./store-context";

/** The status of a path that is no link; undefined when nothing is there. */
function unlinkedStatus(path: string): Stats | undefined {
  const status = lstatSync(path, { throwIfNoEntry: false });
  if (status?.isSymbolicLink() || (status?.isFile() && status.nlink > 1)) {
    throw new WorkspaceContentError("path");
  }
  return status;
}

/** Every file of a store is reached through here: no path leads out of the store, by its text or by a link. */
export function storePath({ root }: StoreContext, relative: string): string {
  const path = resolve(root, relative);
  if (path !== root && !path.startsWith(root + sep)) throw new WorkspaceContentError("path");
  for (let part = path; ; part = dirname(part)) {
    unlinkedStatus(part);
    if (part === dirname(part)) return path;
  }
}

/** Each holds a folder for every page or file of its kind. */
const COLLECTIONS = ["pages", "documents/note", "inbox", "assets/file", "assets/confirmation"];

/**
 * The status of all files in one go. One listing for each collection tells whether any folder in it is a link, which
 * is rare enough to check every path only then. Reading a file checks its path in any case.
 */
export function createStatusLookup(store: StoreContext): (relative: string) => Stats | undefined {
  const hasLinks = COLLECTIONS.map((collection) => storePath(store, collection))
    .filter((folder) => existsSync(folder))
    .some((folder) => readdirSync(folder, { withFileTypes: true }).some((entry) => entry.isSymbolicLink()));
  return (relative) => unlinkedStatus(hasLinks ? storePath(store, relative) : join(store.root, relative));
}
