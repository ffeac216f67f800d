import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import Database from "better-sqlite3";

/**
 * Named values that survive a kill, in the order in which they were first set. Reading gives a copy: only `set`
 * changes what is stored, and a change that throws within `transaction` leaves nothing behind.
 */
export function openState(path: string) {
  mkdirSync(dirname(path), { recursive: true });
  const db = new Database(path);
  db.pragma("journal_mode = WAL");
  // The process may be killed at any moment; the machine isn't.
  db.pragma("synchronous = OFF");
  db.exec("CREATE TABLE IF NOT EXISTS entry (kind TEXT, id TEXT, value TEXT, PRIMARY KEY (kind, id))");

  const select = db
    .prepare<[string, string], string>("SELECT value FROM entry WHERE kind = ? AND id = ?")
    .pluck();
  const list = db.prepare<[string], string>("SELECT value FROM entry WHERE kind = ? ORDER BY rowid").pluck();
  const upsert = db.prepare(
    "INSERT INTO entry VALUES (?, ?, ?) ON CONFLICT (kind, id) DO UPDATE SET value = excluded.value",
  );
  const remove = db.prepare("DELETE FROM entry WHERE kind = ? AND id = ?");

  return {
    get<Value>(kind: string, id: string): Value | undefined {
      const text = select.get(kind, id);
      return text === undefined ? undefined : JSON.parse(text);
    },
    all: <Value>(kind: string): Value[] => list.all(kind).map((text) => JSON.parse(text)),
    set(kind: string, id: string, value: unknown) {
      upsert.run(kind, id, JSON.stringify(value));
    },
    delete(kind: string, id: string) {
      remove.run(kind, id);
    },
    deleteAll(kind: string) {
      db.prepare("DELETE FROM entry WHERE kind = ?").run(kind);
    },
    clear() {
      db.exec("DELETE FROM entry");
    },
    transaction: <Result>(change: () => Result): Result => db.transaction(change)(),
    /** Carries a change out to see what it leads to, and takes it back. */
    tryOut<Result>(change: () => Result): Result {
      db.exec("SAVEPOINT trial");
      try {
        return change();
      } finally {
        db.exec("ROLLBACK TO trial; RELEASE trial");
      }
    },
    close: () => db.close(),
  };
}

export type State = ReturnType<typeof openState>;
