import { WorkspaceContentError } from "@main/content/content-error";
import type { Database } from "better-sqlite3";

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
 * Refuses a database that computes anything when it is read or written. It comes with its folder, perhaps from somebody
 * else, and a view without end in the place of a table would hold up the host for good.
 */
export function refuseComputingTables(db: Database): void {
  const parts = db.prepare<[], string>("SELECT sql FROM sqlite_master WHERE sql IS NOT NULL").pluck().all();
  if (!parts.every(isPlain)) throw new WorkspaceContentError("model");
}
