import type { SavedDocument } from "@shared/intake/intake-batch";
import { wordsApart } from "@shared/util/token-search";
import { readBatch, unfinishedIds, writeBatch } from "./batches";
import type { IntakeStore } from "./database";

/** Of a document that is still to be read. No file has it, so there is no text for whoever asks. */
const UNREAD_DIGEST = "";

/** A file of a local content store, which keeps no text itself. */
interface PrivateDocument {
  id: string;
  digest: string;
  text: string;
  name: string;
  category: string;
}

export function keepText({ db }: IntakeStore, { id, digest, text, name, category }: PrivateDocument): void {
  db.prepare("INSERT OR REPLACE INTO private_documents (id, digest, text) VALUES (?, ?, ?)").run(
    id,
    digest,
    text,
  );
  db.prepare("DELETE FROM private_documents_fts WHERE id = ?").run(id);
  db.prepare("INSERT INTO private_documents_fts (id, content) VALUES (?, ?)").run(
    id,
    wordsApart([name, category, text].join("\n")),
  );
}

/** Null for a file whose bytes have changed since. */
export const textOf = ({ db }: IntakeStore, id: string, digest: string): string | null =>
  db
    .prepare<[string, string], string>("SELECT text FROM private_documents WHERE id = ? AND digest = ?")
    .pluck()
    .get(id, digest) ?? null;

/** Until they are read, documents are found by their names. */
export function noteUnread(store: IntakeStore, documents: Omit<PrivateDocument, "text">[]): void {
  for (const { id, digest, name, category } of documents) {
    if (textOf(store, id, digest) === null)
      keepText(store, { id, digest: UNREAD_DIGEST, text: "", name, category });
  }
}

export const unreadIds = ({ db }: IntakeStore): string[] =>
  db
    .prepare<[string], string>("SELECT id FROM private_documents WHERE digest = ?")
    .pluck()
    .all(UNREAD_DIGEST);

/** The ids of the documents in which every word of the query begins a word. "14:30" is one, of two parts. */
export function searchTexts({ db }: IntakeStore, query: string): string[] {
  const terms = query.split(/\s+/).map(wordsApart).filter(Boolean);
  if (terms.length === 0) return [];
  const match = terms.map((term) => `"${term}"*`).join(" AND ");
  return db
    .prepare<[string], string>("SELECT id FROM private_documents_fts WHERE private_documents_fts MATCH ?")
    .pluck()
    .all(match);
}

/** The text that a file had when it was filed, for an index that lost it. */
export function filedText(store: IntakeStore, localId: string, digest: string): string | null {
  const ids = store.db
    .prepare<[string], string>("SELECT id FROM batches WHERE instr(data, ?) > 0")
    .pluck()
    .all(JSON.stringify(localId));
  const filed = ids
    .flatMap((id) => readBatch(store, id).items)
    .filter(
      ({ saved, ...item }) =>
        saved && "localId" in saved && saved.localId === localId && item.digest === digest,
    );
  return filed.at(-1)?.text ?? null;
}

const isSame = (saved: SavedDocument, other: SavedDocument): boolean =>
  "localId" in saved
    ? "localId" in other && saved.localId === other.localId
    : "reference" in other && saved.reference.recordId === other.reference.recordId;

/** Notes that a filed document can be found now; answers whether a batch had waited for it. */
export function markIndexed(store: IntakeStore, document: SavedDocument): boolean {
  let hasChanged = false;
  for (const id of unfinishedIds(store)) {
    const batch = readBatch(store, id);
    const waiting = batch.items.flatMap(({ saved }) =>
      saved && isSame(saved, document) && saved.indexState !== "ready" ? saved : [],
    );
    if (batch.active || waiting.length === 0) continue;
    for (const saved of waiting) saved.indexState = "ready";
    writeBatch(store, batch);
    hasChanged = true;
  }
  return hasChanged;
}
