import { lstatSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { pagePath } from "./page-files";
import { retainedBytes } from "./revisions";
import { readState } from "./state";
import { database, type StoreContext } from "./store-context";
import { isTemporaryFile, readStoreFile, writeStoreFile } from "./store-files";

/** Sets right what a killed host left among the plain files. Never fails: the store works without it. */
export function tidyInterruptedWrites(store: StoreContext): void {
  try {
    const state = readState(store);
    removeTemporaryFiles(store, state);
    for (const page of state.pages) publishLate(store, page);
  } catch {
    // The next start tries again.
  }
}

function removeTemporaryFiles(store: StoreContext, { items: own }: ContentSnapshot): void {
  // The user may have imported a file with such a name.
  const items = new Set(own.map(({ path }) => join(store.root, path)));
  for (const entry of readdirSync(store.root, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    if (!entry.isFile() || !isTemporaryFile(entry.name) || items.has(path)) continue;
    // A younger one belongs to a write that is still running, here or in another process.
    if (lstatSync(path).mtimeMs < performance.timeOrigin) rmSync(path);
  }
}

/**
 * Writes the file of a page whose change was the last thing that the host came to. Such a file holds an older revision
 * and was not touched since the change; one that somebody put back to an older revision was.
 */
function publishLate(store: StoreContext, page: ContentPage): void {
  const { id, revision } = page;
  const db = database(store);
  const path = pagePath([page], id);
  const touchedAt = lstatSync(join(store.root, path), { throwIfNoEntry: false })?.ctimeMs ?? Infinity;
  const changedAt = db
    .prepare<[string, number], number>("SELECT at FROM revisions WHERE id = ? AND revision = ?")
    .pluck()
    .get(id, revision);
  if (changedAt === undefined || touchedAt > changedAt) return;
  const found = readStoreFile(store, path)?.digest;
  const isOlder = db.prepare("SELECT 1 FROM revisions WHERE id = ? AND revision < ? AND digest = ?");
  if (found && isOlder.get(id, revision, found)) {
    writeStoreFile(store, path, retainedBytes(store, id, revision), found);
  }
}
