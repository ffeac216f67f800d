// Copies the index of the comms tool as it is at one moment, while the tool may go on writing.
import { mkdirSync, readdirSync, renameSync, rmSync } from "node:fs";
import { basename, dirname, join } from "node:path";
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
const folder = dirname(copy);
const temporary = `${copy}.${process.pid}.tmp`;

/** The application may end in the middle of a copy, and the messages in it must not stay behind. */
function removeUnfinished(): void {
  const unfinished = readdirSync(folder).filter((name) => name.startsWith(`${basename(copy)}.`));
  for (const name of unfinished) rmSync(join(folder, name), { force: true });
}

mkdirSync(folder, { recursive: true, mode: 0o700 });
try {
  removeUnfinished();
  inDatabase(source, (db) => db.prepare("VACUUM INTO ?").run(temporary));
  // A copy that can't be read must not take the place of one that can.
  inDatabase(temporary, (db) => db.prepare("SELECT count(*) FROM messages").get());
  renameSync(temporary, copy);
} catch (error) {
  // The database's own errors would leave the thread without their words.
  throw new Error(errorMessage(error));
} finally {
  removeUnfinished();
}
