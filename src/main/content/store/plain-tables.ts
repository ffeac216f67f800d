import { WorkspaceContentError } from "@main/content/content-error";
import type { Database } from "better-sqlite3";

/** Several times as many as a store has. Each takes its time whenever the database is copied. */
const MAX_PARTS = 100;
const TABLE = /^CREATE TABLE /i;
const INDEX_ON_COLUMNS = /^CREATE (UNIQUE )?INDEX \w+ ON \w+ ?\( ?\w+( ?, ?\w+)* ?\)$/i;
/** The one rule that a table of a store has. */
const ONE_ROW = /CHECK ?\( ?id ?= ?1 ?\)/i;
const COMPUTES = /\b(AS|CHECK|DEFAULT)\b/i;
/** SQLite keeps what was written, and every program quotes and breaks lines in its own way. */
const SPACES_AND_QUOTES = /[\s"`[\]]+/g;

function isPlain(written: string): boolean {
  const sql = written.replace(SPACES_AND_QUOTES, " ").trim();
  return INDEX_ON_COLUMNS.test(sql) || (TABLE.test(sql) && !COMPUTES.test(sql.replace(ONE_ROW, " ")));
}

/**
 * Refuses a database that computes anything when it is read or written, or has no end of tables. It comes with its folder,
 * perhaps from somebody else, and a view without end in the place of a table would hold up the host for good.
 */
export function refuseComputingTables(db: Database): void {
  const parts = db
    .prepare<[number], string>("SELECT sql FROM sqlite_master WHERE sql IS NOT NULL LIMIT ?")
    .pluck()
    .all(MAX_PARTS + 1);
  if (parts.length > MAX_PARTS || !parts.every(isPlain)) throw new WorkspaceContentError("model");
}
