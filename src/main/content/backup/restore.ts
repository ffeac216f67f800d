import { rmSync } from "node:fs";
import { WorkspaceContentError } from "@main/content/content-error";
import { openNewStore } from "@main/content/store/initialize";
import { scan } from "@main/content/store/outside-edits";
import { pagePath } from "@main/content/store/page-files";
import { storePath } from "@main/content/store/paths";
import { writeReceipt } from "@main/content/store/receipts";
import { insertRevision } from "@main/content/store/revisions";
import { readState } from "@main/content/store/state";
import { database, type StoreContext } from "@main/content/store/store-context";
import {
  placeStoreFile,
  readStoreFile,
  stageStoreFile,
  writeStoreFile,
} from "@main/content/store/store-files";
import { transaction } from "@main/content/store/transaction";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { readBackup, type SavedContent } from "./read-backup";

interface PlainFile {
  path: string;
  bytes: Buffer;
  digest: string;
}

/** Makes the store that a backup was taken of. Only an empty one takes it; after a failure it is still empty. */
export function restore(store: StoreContext, text: string): void {
  if (readState(store).initialized) throw new WorkspaceContentError("conflict");
  const content = readBackup(text);
  const { home, others } = plainFiles(content);
  const files = [home, ...others];
  for (const { path } of files) storePath(store, path);

  openNewStore(store);
  const staged = new Map<string, string>();
  const placed: string[] = [];
  try {
    transaction(store, "restore", (state) => {
      // Another process may have been faster.
      if (state.initialized) throw new WorkspaceContentError("conflict");
      takeOver(store, content);
      Object.assign(state, stateOf(content));
      // Before the commit, so that the backup can be restored again when the disk is too small for the files. None
      // comes into its place before all are written: what a killed host leaves beside them, the next start clears away.
      for (const { path, bytes } of files) staged.set(path, stageStoreFile(store, path, bytes));
      for (const [path, file] of staged) {
        // What stands there already is the user's, who settles it as a conflict.
        if (placeStoreFile(store, path, file, null)) placed.push(path);
      }
    });
  } catch (error) {
    for (const file of staged.values()) rmSync(file, { force: true });
    for (const path of placed) rmSync(storePath(store, path), { force: true });
    throw error;
  }
  // The home page alone goes over a file that was there, though not over the page of a store that lost its database.
  const there = readStoreFile(store, home.path);
  if (there?.digest !== home.digest && !holdsHome(there?.bytes)) writeStoreFile(store, home.path, home.bytes);
  scan(store);
}

function holdsHome(bytes?: Buffer): boolean {
  const file = parseJson(bytes?.toString() ?? "");
  return isObject(file) && file.id === "home";
}

function plainFiles({ state: { pages, items }, revisions }: SavedContent) {
  const current = new Map([...pages, ...items].map(({ id, revision }) => [id, revision]));
  const paths = new Map(items.map(({ id, path }) => [id, path]));
  const files = new Map<string, PlainFile>();
  for (const { id, revision, bytes, digest } of revisions) {
    if (current.get(id) === revision)
      files.set(id, { path: paths.get(id) ?? pagePath(pages, id), bytes, digest });
  }
  const home = files.get("home");
  if (!home) throw new WorkspaceContentError("invalid");
  files.delete("home");
  return { home, others: [...files.values()] };
}

function takeOver(store: StoreContext, { revisions, receipts }: SavedContent): void {
  const db = database(store);
  db.exec("DELETE FROM revisions; DELETE FROM revision_formats; DELETE FROM receipts");
  for (const revision of revisions) insertRevision(db, revision);
  for (const { operation, digest, item } of receipts) writeReceipt(store, operation, digest, item);
}

/** Only what belongs to a store's state: a backup may carry more, such as the hosted workspace that it came from. */
function stateOf({ state }: SavedContent) {
  const {
    initialized,
    contentWorkspaceId,
    starter,
    revision,
    pages,
    items,
    bookings,
    savedViews,
    recordPins,
  } = state;
  const widget = state.widget && { ...state.widget, enabled: false, nextAt: null };
  return {
    initialized,
    contentWorkspaceId,
    starter,
    revision,
    pages,
    items,
    bookings,
    widget,
    savedViews,
    recordPins,
  };
}
