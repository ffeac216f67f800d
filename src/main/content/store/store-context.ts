import { WorkspaceContentError } from "@main/content/content-error";
import type { Database } from "better-sqlite3";

/** One store on disk, as the functions of this area share it. */
export interface StoreContext {
  /** The id by which the application knows the workspace; the store's own id lies in its state. */
  workspaceId: string;
  /** The store's folder, without symbolic links. */
  root: string;
  /** Absent until the store is initialised, and after it was closed. */
  db?: Database;
  /** Tell the files of that database from others that take their places. */
  openFiles?: { database?: string; log?: string; isReadOnly: boolean };
  /** The version of a database that SQLite takes for none. It stays where it is until something is to take its place. */
  damaged?: string;
  closed: boolean;
  now(): number;
  /** While a run of changes holds the transaction, nothing else begins, commits or publishes. */
  proposalBatch: boolean;
  /** The last seen times and size of each plain file, with the digest of its bytes. */
  fingerprints: Map<string, { key: string; digest: string }>;
}

export function database({ db }: StoreContext): Database {
  if (!db) throw new WorkspaceContentError("missing");
  return db;
}

/** Some tables are made by the first operation that needs them. */
export const hasTable = (db: Database, name: string): boolean =>
  db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?").get(name) !== undefined;
