import { lstatSync } from "node:fs";
import { isDamage } from "@main/storage/damaged-database";
import { errorCode } from "@shared/util/errors";
import type { Database } from "better-sqlite3";
import { forgetState } from "./state";

interface Look {
  /** The database file as it was left. */
  file: string;
  /** SQLite's count of changes by others. */
  byOthers?: unknown;
  lastChange?: unknown;
}

/** The last one at each open database. */
const lastLooks = new WeakMap<Database, Look>();

/** In one statement, so that no change by another process falls between the two. */
const CHANGES = `
  SELECT data_version AS byOthers, (SELECT seq || ' ' || at FROM events ORDER BY seq DESC LIMIT 1) AS lastChange
  FROM pragma_data_version
`;

function fileOf({ name }: Database): string {
  const file = lstatSync(name, { throwIfNoEntry: false });
  return [file?.size, file?.mtimeMs, file?.ctimeMs].join();
}

const look = (db: Database): Look => ({
  file: fileOf(db),
  ...db.prepare<[], Omit<Look, "file">>(CHANGES).get(),
});

/** To be called when the database is open, and after every change that was made over this connection. */
export function noteChange(db: Database): void {
  lastLooks.set(db, look(db));
}

/**
 * Whether somebody copied another database into the open file. SQLite doesn't notice: it goes on with what it remembers of
 * the old one, and the next change would mix the two. A file may also be touched, or get what still lay in the log: then
 * the last change is the known one.
 */
export function isOverwritten(db: Database): boolean {
  const before = lastLooks.get(db);
  if (fileOf(db) === before?.file) return false;
  // Read anew in any case: of a copy that is on its way, the last change may come last.
  forgetState(db);
  try {
    db.pragma("shrink_memory");
    const now = look(db);
    if (now.byOthers === before?.byOthers && now.lastChange !== before?.lastChange) return true;
    lastLooks.set(db, now);
    return false;
  } catch (error) {
    // Garbage, half a copy or a database of something else.
    if (isDamage(error) || errorCode(error) === "SQLITE_ERROR") return true;
    throw error;
  }
}
