import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import { wordsApart } from "@shared/util/token-search";
import Sqlite, { type Database } from "better-sqlite3";

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS batches (id TEXT PRIMARY KEY, data TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS finished_batches (id TEXT PRIMARY KEY) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS originals (id TEXT PRIMARY KEY, bytes BLOB NOT NULL);
  CREATE TABLE IF NOT EXISTS private_documents (id TEXT PRIMARY KEY, digest TEXT NOT NULL, text TEXT NOT NULL);
  CREATE VIRTUAL TABLE IF NOT EXISTS private_documents_fts USING fts5(id UNINDEXED, content);
`;

const INDEX_VERSION = 2;

/** Indexes once more what was indexed while a Chinese sentence was still one word, or "Łódź" wasn't "LODZ". */
function renewIndex(db: Database): void {
  if (db.pragma("user_version", { simple: true }) === INDEX_VERSION) return;
  db.function("words_apart", (text) => wordsApart(String(text)));
  db.transaction(() => {
    db.exec("UPDATE private_documents_fts SET content = words_apart(content)");
    db.pragma(`user_version = ${INDEX_VERSION}`);
  })();
}

export interface StagedFile {
  name: string;
  bytes: Buffer;
  mime: string;
}

/** The documents on their way into one workspace. */
export interface IntakeStore {
  db: Database;
  /** Documents that belong to no batch yet, by who hands them in. */
  staged: Map<string, StagedFile[]>;
  /** Batches of earlier runs that `recoverNext` has yet to look at. No list has them. */
  left: Set<string>;
}

/** `recover` brings what an earlier run left into order. */
export function openIntakeStore(file: string, recover: (store: IntakeStore) => void): IntakeStore {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const db = new Sqlite(file);
  const store = { db, staged: new Map(), left: new Set<string>() };
  try {
    db.pragma("journal_mode = WAL");
    db.pragma("synchronous = FULL");
    db.pragma("trusted_schema = OFF");
    db.exec(SCHEMA);
    renewIndex(db);
    recover(store);
    return store;
  } catch (error) {
    db.close();
    throw error;
  }
}
