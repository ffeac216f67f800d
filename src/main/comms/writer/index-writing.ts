import Sqlite, { type Database } from "better-sqlite3";

/** The comms tool writes the same file. */
const BUSY_TIMEOUT_MS = 15_000;

export interface WritableIndex {
  path: string;
  db: Database;
}

export const openIndex = (path: string): WritableIndex => ({
  path,
  db: new Sqlite(path, { fileMustExist: true, timeout: BUSY_TIMEOUT_MS }),
});

/** How the comms tool writes times. */
export const now = (): string => new Date().toISOString().replace("Z", "+00:00");

/**
 * All of it or nothing: the comms tool is asked to do again what failed here. The lock is taken first, as one that is
 * only asked for after reading can be refused at once.
 */
export const inOneStep = <Result>({ db }: WritableIndex, work: () => Result): Result =>
  db.transaction(work).immediate();

export function addEvent({ db }: WritableIndex, kind: string, detail: Record<string, unknown>): void {
  db.prepare("INSERT INTO events (kind, detail, at) VALUES (?, ?, ?)").run(
    kind,
    JSON.stringify(detail),
    now(),
  );
}

export const isIndexed = (
  { db }: WritableIndex,
  table: "messages" | "memo_recordings" | "call_events",
  id: string,
): boolean => db.prepare(`SELECT 1 FROM ${table} WHERE id = ?`).get(id) !== undefined;
