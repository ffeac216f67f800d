// Copies the index of the comms tool as it is at one moment, while the tool may go on writing.
import { mkdirSync, renameSync, rmSync } from "node:fs";
import { dirname } from "node:path";
import { workerData } from "node:worker_threads";
import { errorMessage } from "@shared/util/errors";
import Sqlite from "better-sqlite3";

const BUSY_TIMEOUT_MS = 15_000;

function inDatabase(path: string, work: (db: Sqlite.Database) => void): void {
  const db = new Sqlite(path, { readonly: true, fileMustExist: true, timeout: BUSY_TIMEOUT_MS });
  try {
    work(db);
  } finally {
    db.close();
  }
}

const { source, copy }: { source: string; copy: string } = workerData;
const temporary = `${copy}.${process.pid}.tmp`;
mkdirSync(dirname(copy), { recursive: true, mode: 0o700 });
try {
  rmSync(temporary, { force: true });
  inDatabase(source, (db) => db.prepare("VACUUM INTO ?").run(temporary));
  // A copy that can't be read must not take the place of one that can.
  inDatabase(temporary, (db) => db.prepare("SELECT count(*) FROM messages").get());
  renameSync(temporary, copy);
} catch (error) {
  // The database's own errors would leave the thread without their words.
  throw new Error(errorMessage(error));
} finally {
  rmSync(temporary, { force: true });
}
