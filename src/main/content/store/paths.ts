import { lstatSync, type Stats } from "node:fs";
import { dirname, resolve, sep } from "node:path";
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

/** Every file of a store is reached through here: no path leads out of the store, by its text or by a link. */
export function storePath(store: StoreContext, relative: string): string {
  const path = resolveInside(store, relative);
  unlinkedStatus(path);
  refuseLinkedFolders(path, new Set());
  return path;
}

/** The same for many files in one go: what is known of their folders is looked up once. */
export function createStatusLookup(store: StoreContext): (relative: string) => Stats | undefined {
  const known = new Set<string>();
  return (relative) => {
    const path = resolveInside(store, relative);
    refuseLinkedFolders(path, known);
    return unlinkedStatus(path);
  };
}
