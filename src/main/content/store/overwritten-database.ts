import { lstatSync } from "node:fs";
import type { Database } from "better-sqlite3";

interface Write {
  /** The database file as it was left. */
  file: string;
  /** SQLite's count of changes by others. */
  byOthers: unknown;
}

/** The last change that is known of each open database. */
const lastWrites = new WeakMap<Database, Write>();

function lookAt(db: Database): Write {
  const file = lstatSync(db.name, { throwIfNoEntry: false });
  return { file: `${file?.size}:${file?.mtimeMs}`, byOthers: db.pragma("data_version", { simple: true }) };
}

/** To be called when the database is open, and after every change that it wrote to its file. */
export function noteWrite(db: Database): void {
  lastWrites.set(db, lookAt(db));
}

/**
 * Whether somebody copied another database into the open file. SQLite doesn't notice: it goes on with what it remembers of
 * the old one, and the next change would mix the two.
 */
export function isOverwritten(db: Database): boolean {
  const last = lastWrites.get(db);
  const now = lookAt(db);
  if (now.file === last?.file) return false;
  lastWrites.set(db, now);
  return now.byOthers === last?.byOthers;
}
