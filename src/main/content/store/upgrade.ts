/*
 * Brings a store's database and model file to the current form inside one immediate transaction.
 * The state comes through `storedState`, old notes become pages made from their stored revision
 * bytes, and formats, times and references are filled in beside it. The version number is set
 * last, so a throw at any step leaves the database as it was.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { sha256 } from "@main/util/digest";
import { strictText } from "@main/util/strict-text";
import { validPageTree } from "@shared/content/page-tree";
import type { ContentPage } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { MODEL_FILE, MODEL_TEXT } from "./model-files";
import { type OldItem, pageOfNote } from "./old-notes";
import { indexReferences } from "./reference-index";
import type { StoreContext } from "./store-context";
import { readStoreFile, writeStoreFile } from "./store-files";
import { storedState } from "./stored-state";
import { upgradeState } from "./upgrade-state";

/** Brings a store of any older version up to date, whole or not at all. Doing it twice changes nothing more. */
export function upgrade(store: StoreContext, db: Database, version: number): void {
  db.transaction(() => {
    const state = storedState(store, db, upgradeState);
    if (state) {
      const items: OldItem[] = state.items;
      fillFormats(db, items);
      fillPageTimes(db, state.pages);
      const notes = items.filter(({ kind }) => kind === "document");
      state.pages.push(
        ...notes.map((note) => pageOfNote(note, noteText(db, note), retainedTimes(db, note.id)?.first ?? 0)),
      );
      indexReferences(db, state.pages);
      // The notes are pages by now. With them gone from the items, a second run finds no
      // `document` and adds no page twice.
      state.items = state.items.filter(({ kind }) => kind === "asset");
      if (!validPageTree(state.pages)) throw new WorkspaceContentError("invalid");
      db.prepare("UPDATE state SET data = ? WHERE id = 1").run(JSON.stringify(upgradeState(state)));
    }
    const model = readStoreFile(store, MODEL_FILE);
    const isCurrent = model?.bytes.toString() === MODEL_TEXT;
    // A file that changed since it was read fails the digest check, and the throw takes the
    // database changes back too.
    if (!isCurrent && !writeStoreFile(store, MODEL_FILE, MODEL_TEXT, model?.digest ?? null)) {
      throw new WorkspaceContentError("conflict");
    }
    db.pragma(`user_version = ${version}`);
  }).immediate();
}

/** Left to the database: there may be very many. */
function fillFormats(db: Database, items: OldItem[]): void {
  const add =
    "INSERT OR IGNORE INTO revision_formats (id, revision, format) SELECT id, revision, ? FROM revisions";
  const addOf = db.prepare(`${add} WHERE id = ?`);
  for (const { id, kind } of items) addOf.run(kind === "document" ? "markdown" : "file", id);
  // Has to come last: rows already there are ignored, so this reaches just the revisions that the
  // loop gave no format.
  db.prepare(add).run("page-json");
}

const retainedTimes = (db: Database, id: string) =>
  db
    .prepare<[string], { first: number | null; last: number | null }>(
      "SELECT min(at) AS first, max(at) AS last FROM revisions WHERE id = ?",
    )
    .get(id);

function fillPageTimes(db: Database, pages: ContentPage[]): void {
  for (const page of pages) {
    const times = retainedTimes(db, page.id);
    // Zero counts as unset, and `upgradeState` leaves it in a page without times. With revisions
    // at 100 and 250, such a page gets 100 as created and 250 as updated; with none, both stay 0.
    page.createdAt ||= times?.first ?? 0;
    page.updatedAt ||= times?.last ?? 0;
  }
}

function noteText(db: Database, { id, revision, digest }: OldItem): string {
  const row = db
    .prepare<[string, number], { digest: string; bytes: unknown }>(
      "SELECT digest, bytes FROM revisions WHERE id = ? AND revision = ?",
    )
    .get(id, revision);
  // A missing row fails here as well, since undefined is no Buffer. The bytes are hashed anew, so
  // that a note whose content doesn't match its item stops the upgrade.
  if (!Buffer.isBuffer(row?.bytes) || row.digest !== digest || sha256(row.bytes) !== digest) {
    throw new WorkspaceContentError("storage");
  }
  return strictText(row.bytes);
}
