import { WorkspaceContentError } from "@main/content/content-error";
import { sha256 } from "@main/util/digest";
import { strictText } from "@main/util/strict-text";
import { validContentCommand } from "@shared/content/content-command";
import { validPageTree } from "@shared/content/page-tree";
import type { ContentItem, ContentPage } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { MODEL_FILE, MODEL_TEXT } from "./model-files";
import { indexReferences } from "./reference-index";
import type { StoreContext } from "./store-context";
import { readStoreFile, writeStoreFile } from "./store-files";
import { upgradeState } from "./upgrade-state";

/** Older stores kept Markdown notes among their files. */
type OldItem = Omit<ContentItem, "kind"> & { kind: "asset" | "document" };

/** Brings a store of any older version up to date, whole or not at all. Doing it twice changes nothing more. */
export function upgrade(store: StoreContext, db: Database, version: number): void {
  db.transaction(() => {
    const data = db.prepare<[], string>("SELECT data FROM state WHERE id = 1").pluck().get();
    if (data !== undefined) {
      const state = upgradeState(JSON.parse(data));
      const items: OldItem[] = state.items;
      fillFormats(db, items);
      fillPageTimes(db, state.pages);
      const notes = items.filter(({ kind }) => kind === "document");
      state.pages.push(...notes.map((note) => pageOfNote(db, note)));
      indexReferences(db, state.pages);
      state.items = state.items.filter(({ kind }) => kind === "asset");
      if (!validPageTree(state.pages)) throw new WorkspaceContentError("invalid");
      db.prepare("UPDATE state SET data = ? WHERE id = 1").run(JSON.stringify(upgradeState(state)));
    }
    const model = readStoreFile(store, MODEL_FILE);
    const isCurrent = model?.bytes.toString() === MODEL_TEXT;
    if (!isCurrent && !writeStoreFile(store, MODEL_FILE, MODEL_TEXT, model?.digest ?? null)) {
      throw new WorkspaceContentError("conflict");
    }
    db.pragma(`user_version = ${version}`);
  }).immediate();
}

function fillFormats(db: Database, items: OldItem[]): void {
  const kinds = new Map(items.map(({ id, kind }) => [id, kind]));
  const insert = db.prepare("INSERT OR IGNORE INTO revision_formats (id, revision, format) VALUES (?, ?, ?)");
  const formats = { document: "markdown", asset: "file" };
  const rows = db.prepare<[], { id: string; revision: number }>("SELECT id, revision FROM revisions").all();
  for (const { id, revision } of rows) {
    const kind = kinds.get(id);
    insert.run(id, revision, kind ? formats[kind] : "page-json");
  }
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
    page.createdAt ||= times?.first ?? 0;
    page.updatedAt ||= times?.last ?? 0;
  }
}

/** Its plain file lies where that of a Markdown page does, so nothing moves on disk. */
function pageOfNote(db: Database, note: OldItem): ContentPage {
  const { id, revision, name, updatedAt, fileState } = note;
  const page: ContentPage = {
    id,
    parentId: null,
    trashRootId: null,
    revision,
    title: name,
    body: noteText(db, note),
    document: null,
    blocks: ["brief"],
    format: "markdown",
    tags: [],
    isPrompt: false,
    isTemplate: false,
    source: { kind: "workspace-note", id },
    createdAt: retainedTimes(db, id)?.first ?? 0,
    updatedAt,
    libraryBinding: null,
    recordBinding: null,
    operational: null,
    queryViews: [],
    fileState,
  };
  if (!validContentCommand({ ...page, type: "save-page", expectedRevision: revision })) {
    throw new WorkspaceContentError("invalid");
  }
  return page;
}

function noteText(db: Database, { id, revision, digest }: OldItem): string {
  const row = db
    .prepare<[string, number], { digest: string; bytes: unknown }>(
      "SELECT digest, bytes FROM revisions WHERE id = ? AND revision = ?",
    )
    .get(id, revision);
  if (!Buffer.isBuffer(row?.bytes) || row.digest !== digest || sha256(row.bytes) !== digest) {
    throw new WorkspaceContentError("storage");
  }
  return strictText(row.bytes);
}
