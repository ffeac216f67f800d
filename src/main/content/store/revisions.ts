import { StoreFullError, WorkspaceContentError } from "@main/content/content-error";
import { sha256 } from "@main/util/digest";
import type { RevisionEntry } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { database, type StoreContext } from "./store-context";

/** Revisions are whole copies and are never dropped, so their sum is what bounds a store. */
export const MAX_RETAINED_BYTES = 200 * 1024 * 1024;
/** What is left for putting pages into the trash when a store is full. */
const TRASH_BYTES = 1024 * 1024;

/** Keeps the bytes of a page or of a new file under a new revision; returns their digest. */
export function retain(
  store: StoreContext,
  id: string,
  revision: number,
  bytes: Uint8Array,
  source: RevisionEntry["source"],
  format: RevisionEntry["format"] = "page-json",
  isForTrash = false,
): string {
  const db = database(store);
  const total = db.prepare<[], number>("SELECT coalesce(sum(length(bytes)), 0) FROM revisions").pluck();
  const hasRoom = () =>
    Number(total.get()) + bytes.length <= MAX_RETAINED_BYTES - (isForTrash ? 0 : TRASH_BYTES);
  if (!hasRoom()) {
    dropCopies(db);
    if (!hasRoom()) throw new StoreFullError();
  }
  const digest = sha256(bytes);
  insertRevision(db, { id, revision, at: store.now(), source, digest, bytes, format });
  return digest;
}

/** Older versions kept a file's bytes anew with every change of its name or place. */
function dropCopies(db: Database): void {
  db.exec(`
    DELETE FROM revisions WHERE EXISTS (
      SELECT 1 FROM revisions AS later JOIN revision_formats USING (id, revision)
      WHERE format = 'file' AND later.id = revisions.id AND later.revision > revisions.revision
        AND later.digest = revisions.digest
    );
    DELETE FROM revision_formats WHERE (id, revision) NOT IN (SELECT id, revision FROM revisions)`);
}

/** Makes the last revision of a file its next one, for a change that leaves its bytes alone: they may be large. */
export function moveRevisionOn(store: StoreContext, id: string, revision: number): void {
  const db = database(store);
  const moved = db
    .prepare("UPDATE revisions SET revision = revision + 1, at = ? WHERE id = ? AND revision = ?")
    .run(store.now(), id, revision);
  if (moved.changes === 0) throw new WorkspaceContentError("storage");
  db.prepare("UPDATE revision_formats SET revision = revision + 1 WHERE id = ? AND revision = ?").run(
    id,
    revision,
  );
}

/** The revision under which the bytes are kept that a file had at the given one. */
export const keptRevision = (store: StoreContext, id: string, revision: number): number =>
  database(store)
    .prepare<[string, number], number>("SELECT min(revision) FROM revisions WHERE id = ? AND revision >= ?")
    .pluck()
    .get(id, revision) ?? revision;

export function insertRevision(
  db: Database,
  entry: Omit<RevisionEntry, "actor" | "metadata"> & { id: string; bytes: Uint8Array },
): void {
  const { id, revision, at, source, digest, bytes, format } = entry;
  db.prepare("INSERT INTO revisions (id, revision, at, source, digest, bytes) VALUES (?, ?, ?, ?, ?, ?)").run(
    id,
    revision,
    at,
    source,
    digest,
    bytes,
  );
  db.prepare("INSERT INTO revision_formats (id, revision, format) VALUES (?, ?, ?)").run(
    id,
    revision,
    format,
  );
}

export function retainedBytes(store: StoreContext, id: string, revision: number): Buffer {
  const row = database(store)
    .prepare<[string, number], { digest: string; bytes: unknown }>(
      "SELECT digest, bytes FROM revisions WHERE id = ? AND revision = ?",
    )
    .get(id, revision);
  if (!Buffer.isBuffer(row?.bytes) || sha256(row.bytes) !== row.digest)
    throw new WorkspaceContentError("storage");
  return row.bytes;
}

/** What the plain file of that revision is compared with; null when the revision is lost. */
export function retainedDigest(store: StoreContext, id: string, revision: number): string | null {
  const digest = database(store)
    .prepare<[string, number], string>("SELECT digest FROM revisions WHERE id = ? AND revision = ?")
    .pluck()
    .get(id, revision);
  return digest ?? null;
}
