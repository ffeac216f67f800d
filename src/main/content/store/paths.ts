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

function refuseLinkedFolders(path: string, known: Set<string>): void {
  for (let folder = dirname(path); !known.has(folder); folder = dirname(folder)) {
    unlinkedStatus(folder);
    known.add(folder);
  }
}

function resolveInside({ root }: StoreContext, relative: string): string {
  const path = resolve(root, relative);
  if (path !== root && !path.startsWith(root + sep)) throw new WorkspaceContentError("path");
  return path;
}

/** Every file of a store is reached through here: no path leads out of the store, by its text or by a link. `known` folders are none. */
export function storePath(store: StoreContext, relative: string, known = new Set<string>()): string {
  const path = resolveInside(store, relative);
  unlinkedStatus(path);
  refuseLinkedFolders(path, known);
  return path;
}

/** Each holds a folder for every page or file of its kind. */
const COLLECTIONS = ["pages", "documents/note", "inbox", "assets/file", "assets/confirmation"];

/** The same for all files in one go: one listing tells which folders of a collection are links. */
export function createStatusLookup(store: StoreContext): (relative: string) => Stats | undefined {
  const known = new Set<string>();
  for (const collection of COLLECTIONS) {
    const folder = storePath(store, collection, known);
    if (!existsSync(folder)) continue;
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      if (entry.isDirectory()) known.add(join(folder, entry.name));
    }
  }
  return (relative) => {
    const path = resolveInside(store, relative);
    refuseLinkedFolders(path, known);
    return unlinkedStatus(path);
  };
}
