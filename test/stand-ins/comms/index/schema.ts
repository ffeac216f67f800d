import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import Sqlite, { type Database } from "better-sqlite3";

/** The order of the columns counts: some rows are written by position. */
const SCHEMA = `
CREATE TABLE messages(id TEXT PRIMARY KEY, at TEXT, channel TEXT, account TEXT, chat_id TEXT, chat_name TEXT, sender TEXT, from_me INTEGER, text TEXT, url TEXT, hash TEXT, content_scope TEXT NOT NULL DEFAULT 'full', attachments TEXT, profile TEXT, source_id TEXT);
CREATE TABLE checkpoints(key TEXT PRIMARY KEY, value TEXT);
CREATE TABLE groups(id TEXT PRIMARY KEY, kind TEXT, name TEXT, aliases TEXT, note TEXT, origin TEXT, created_at TEXT);
CREATE TABLE suggestions(message_id TEXT PRIMARY KEY, result TEXT, review_state TEXT, hash TEXT, policy TEXT);
CREATE TABLE memo_recordings(id TEXT PRIMARY KEY, source_id TEXT, status TEXT, recorded_at TEXT, apple_title TEXT, transcript TEXT, transcript_hash TEXT, audio_hash TEXT, suggestion TEXT, suggestion_hash TEXT, suggestion_policy TEXT);
CREATE TABLE call_events(id TEXT PRIMARY KEY, source TEXT, at TEXT, participants TEXT, raw_flags TEXT, source_present INTEGER, remote_handle TEXT, remote_kind TEXT, direction TEXT, medium TEXT, duration_seconds REAL);
CREATE TABLE work_state(message_id TEXT PRIMARY KEY, state TEXT, until_at TEXT, updated_at TEXT);
CREATE TABLE memo_work_state(memo_id TEXT PRIMARY KEY, state TEXT, until_at TEXT, updated_at TEXT);
CREATE TABLE group_descriptions(group_id TEXT PRIMARY KEY, description TEXT);
CREATE TABLE circle_groups(group_id TEXT PRIMARY KEY);
CREATE TABLE group_metadata(group_id TEXT PRIMARY KEY, topic_type TEXT);
CREATE TABLE circle_members(group_id TEXT, person_id TEXT, PRIMARY KEY(group_id,person_id));
CREATE TABLE links(message_id TEXT, group_id TEXT, origin TEXT, at TEXT, PRIMARY KEY(message_id,group_id));
CREATE TABLE rejections(message_id TEXT, group_id TEXT, at TEXT, PRIMARY KEY(message_id,group_id));
CREATE TABLE memo_links(memo_id TEXT, group_id TEXT, origin TEXT, at TEXT, PRIMARY KEY(memo_id,group_id));
CREATE TABLE memo_rejections(memo_id TEXT, group_id TEXT, at TEXT, PRIMARY KEY(memo_id,group_id));
CREATE TABLE call_links(call_id TEXT, group_id TEXT, PRIMARY KEY(call_id,group_id));
CREATE TABLE group_suggestions(id TEXT PRIMARY KEY, message_id TEXT, group_id TEXT, state TEXT, hash TEXT, policy TEXT, evidence TEXT, updated_at TEXT);
CREATE TABLE group_candidates(id TEXT PRIMARY KEY, message_id TEXT, name TEXT, state TEXT, hash TEXT, evidence TEXT, updated_at TEXT);
CREATE TABLE memo_group_suggestions(id TEXT PRIMARY KEY, memo_id TEXT, group_id TEXT, state TEXT, transcript_hash TEXT, policy TEXT, evidence TEXT, updated_at TEXT);
CREATE TABLE identities(kind TEXT, value TEXT, person_id TEXT, origin TEXT, verified_at TEXT, PRIMARY KEY(kind,value));
CREATE TABLE manual_actions(id TEXT PRIMARY KEY, source_ref TEXT, title TEXT, state TEXT, until_at TEXT, created_at TEXT, updated_at TEXT);
CREATE TABLE ziv_call_budget(at TEXT, calls INTEGER);
CREATE TABLE context_refs(group_id TEXT, kind TEXT, reference TEXT, linked_at TEXT);
CREATE TABLE documents(id TEXT PRIMARY KEY, source_kind TEXT, source_ref TEXT, name TEXT, sha256 TEXT, page_count INTEGER, extracted_at TEXT, pages TEXT, highlights TEXT);
CREATE TABLE person_candidate_reviews(id TEXT PRIMARY KEY, state TEXT, person_id TEXT, at TEXT);
CREATE TABLE events(kind TEXT, detail TEXT, at TEXT);
`;

export type Row = Record<string, string | number | null | object>;

/** Adds rows by the names of their columns; lists and objects are stored as JSON. */
export function insertRows(db: Database, table: string, rows: Row[]): void {
  const statements = new Map<string, ReturnType<Database["prepare"]>>();
  for (const row of rows) {
    const names = Object.keys(row);
    const sql = `INSERT INTO ${table} (${names}) VALUES (${names.map(() => "?")})`;
    const statement = statements.get(sql) ?? db.prepare(sql);
    statements.set(sql, statement);
    statement.run(
      Object.values(row).map((value) =>
        value !== null && typeof value === "object" ? JSON.stringify(value) : value,
      ),
    );
  }
}

/** A new index with these rows. It stays in WAL mode, as the tool's own does. */
export function createIndex(path: string, tables: Record<string, Row[]>): void {
  mkdirSync(dirname(path), { recursive: true });
  const db = new Sqlite(path);
  db.pragma("journal_mode = WAL");
  db.pragma("synchronous = OFF");
  db.transaction(() => {
    db.exec(SCHEMA);
    for (const [table, rows] of Object.entries(tables)) insertRows(db, table, rows);
  })();
  db.close();
}
