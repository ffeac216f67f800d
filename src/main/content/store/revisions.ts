import { WorkspaceContentError } from "@main/content/content-error";
import { sha256 } from "@main/util/digest";
import type { RevisionEntry } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { database, type StoreContext } from "./store-context";

/** Revisions are whole copies and are never dropped, so their sum is what bounds a store. */
export const MAX_RETAINED_BYTES = 200 * 1024 * 1024;

/** Keeps the bytes of a page or file item under a new revision; returns their digest. */
export function retain(
  store: StoreContext,
  id: string,
  revision: number,
  bytes: Uint8Array,
  source: RevisionEntry["source"],
  format: RevisionEntry["format"] = "page-json",
): string {
  const db = database(store);
  const retained = db
    .prepare<[], number>("SELECT coalesce(sum(length(bytes)), 0) FROM revisions")
    .pluck()
    .get();
  if (Number(retained) + bytes.length > MAX_RETAINED_BYTES) throw new WorkspaceContentError("limit");
  const digest = sha256(bytes);
  insertRevision(db, { id, revision, at: store.now(), source, digest, bytes, format });
  return digest;
}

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
