import { randomUUID } from "node:crypto";
import { accessSync, constants, existsSync, lstatSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { WorkspaceContentError } from "@main/content/content-error";
import { isDamage, setAsideDatabase } from "@main/storage/damaged-database";
import Sqlite, { type Database } from "better-sqlite3";
import { removeAbandonedFiles } from "./abandoned-files";
import { databaseVersion } from "./database-version";
import { checkModel, DATABASE_FILE, isCurrentModel, MODEL_FILE } from "./model-files";
import { isOverwritten, noteChange } from "./overwritten-database";
import { storePath } from "./paths";
import { refuseComputingTables } from "./plain-tables";
import { readState } from "./state";
import type { StoreContext } from "./store-context";
import { readStoreFile } from "./store-files";
import { refuseAgain } from "./stored-state";
import { upgrade } from "./upgrade";

const SCHEMA_VERSION = 6;
const BUSY_TIMEOUT_MS = 3_000;
const BACKUP_FOLDER = ".zol/backups";
const IGNORE_FILE = ".zol/state/.gitignore";

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS state (id INTEGER PRIMARY KEY CHECK (id = 1), data TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS revisions (
    id TEXT NOT NULL, revision INTEGER NOT NULL, at INTEGER NOT NULL, source TEXT NOT NULL,
    digest TEXT NOT NULL, bytes BLOB NOT NULL, PRIMARY KEY (id, revision)
  );
  CREATE TABLE IF NOT EXISTS revision_formats (
    id TEXT NOT NULL, revision INTEGER NOT NULL, format TEXT NOT NULL, PRIMARY KEY (id, revision)
  );
  CREATE TABLE IF NOT EXISTS page_references (
    source TEXT NOT NULL, block TEXT NOT NULL, ordinal INTEGER NOT NULL, workspace TEXT NOT NULL,
    item TEXT NOT NULL, target_block TEXT NOT NULL, data TEXT NOT NULL, PRIMARY KEY (source, block, ordinal)
  );
  CREATE INDEX IF NOT EXISTS reference_target ON page_references (workspace, item, target_block);
  CREATE TABLE IF NOT EXISTS receipts (operation TEXT PRIMARY KEY, digest TEXT NOT NULL, item TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS events (
    seq INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT NOT NULL, at INTEGER NOT NULL
  );
`;

/** Opens the store's database, brings an older one up to date and leaves it in `store.db`. */
export function openStore(store: StoreContext): void {
  if (store.closed) throw new WorkspaceContentError("storage");
  checkModel(store, { allowOlder: true });
  refuseAgain(store);
  const db = new Sqlite(storePath(store, DATABASE_FILE), { timeout: BUSY_TIMEOUT_MS });
  try {
    const version = Number(db.pragma("user_version", { simple: true }));
    if (version > SCHEMA_VERSION) throw new WorkspaceContentError("model");
    refuseComputingTables(db);
    const isOutdated =
      version < SCHEMA_VERSION || !isCurrentModel(readStoreFile(store, MODEL_FILE)?.bytes.toString());
    db.pragma("journal_mode = WAL");
    db.pragma("synchronous = FULL");
    db.pragma("trusted_schema = OFF");
    const bringUpToDate = () => {
      db.exec(SCHEMA);
      if (isOutdated) upgrade(store, db, SCHEMA_VERSION);
    };
    if (version > 0 && isOutdated) copyBefore(store, db, bringUpToDate);
    else bringUpToDate();
    if (isOutdated) emptyLog(db);
    noteChange(db);
  } catch (error) {
    db.close();
    throw error;
  }
  store.db = db;
  store.openFiles = {
    database: databaseId(store),
    log: fileId(store, "-wal"),
    isReadOnly: isReadOnly(store),
  };
  removeAbandonedFiles(store);
  hideLogFromGit(store);
}

const isInRepository = (folder: string): boolean =>
  existsSync(join(folder, ".git")) || (dirname(folder) !== folder && isInRepository(dirname(folder)));

/**
 * SQLite's log lies beside the database for as long as that is open. To git it would be a change that nobody can commit or
 * discard, and that holds up every switch of branches. The file names itself, so that it is none either.
 */
function hideLogFromGit(store: StoreContext): void {
  if (!isInRepository(store.root)) return;
  try {
    const names = "/.gitignore\n/workspace.sqlite-shm\n/workspace.sqlite-wal\n";
    writeFileSync(storePath(store, IGNORE_FILE), names, { flag: "wx", mode: 0o600 });
  } catch {
    // It is there already, or nothing can be written here.
  }
}

function fileId({ root }: StoreContext, suffix: string): string | undefined {
  const status = lstatSync(join(root, DATABASE_FILE + suffix), { throwIfNoEntry: false });
  return status && `${status.dev}:${status.ino}`;
}

/** An empty file is none: opened, it would become a new database. */
const databaseId = (store: StoreContext): string | undefined =>
  lstatSync(join(store.root, DATABASE_FILE), { throwIfNoEntry: false })?.size ? fileId(store, "") : undefined;

function isReadOnly({ root }: StoreContext): boolean {
  try {
    accessSync(join(root, DATABASE_FILE), constants.W_OK);
    return false;
  } catch {
    return true;
  }
}

/**
 * Whether the store has open what lies in its folder now. Another process may have made the store, and whoever puts an
 * older copy of the folder in its place takes the file away under the open database: what is written there is lost.
 */
const isOpenAsOnDisk = (store: StoreContext): boolean => store.openFiles?.database === databaseId(store);

/** Whether to open the store again. One that was read-only when it was opened stays so for SQLite. */
export function mustReopen(store: StoreContext): boolean {
  if (store.damaged !== undefined) return store.damaged !== databaseVersion(store.root);
  if (!isOpenAsOnDisk(store) || (store.db && isOverwritten(store.db))) return true;
  return store.openFiles?.isReadOnly === true && !isReadOnly(store);
}

/** The log of a database that was replaced goes with it: SQLite would read it into the one that took the place. */
export function closeDatabase(store: StoreContext): void {
  const { db, openFiles } = store;
  if (!db) return;
  const isLogLeft = !isOpenAsOnDisk(store) && openFiles?.log === fileId(store, "-wal");
  db.close();
  store.db = undefined;
  if (!isLogLeft) return;
  for (const suffix of ["-wal", "-shm"]) rmSync(join(store.root, DATABASE_FILE + suffix), { force: true });
}

/**
 * Moves a change that was just made out of SQLite's log into the database file. Version control and programs that make
 * copies know only that file, and an older one with the log of a newer one is corrupt.
 */
export function emptyLog(db: Database): void {
  // Within a run of changes there is more to come.
  if (db.inTransaction) return;
  try {
    // Somebody who reads the store just now isn't waited for: the log goes with the next look.
    db.pragma("busy_timeout = 0");
    db.pragma("wal_checkpoint(TRUNCATE)");
  } catch {
    // The change is made, and safe in the log.
  } finally {
    db.pragma(`busy_timeout = ${BUSY_TIMEOUT_MS}`);
  }
  noteChange(db);
}

/** Does so for a change whose log somebody held up. */
export function emptyLogLeft(db: Database): void {
  if (lstatSync(`${db.name}-wal`, { throwIfNoEntry: false })?.size) emptyLog(db);
}

/** Opens a store that was initialised, perhaps by another process since the last look. */
export function openExisting(store: StoreContext): void {
  storePath(store, DATABASE_FILE);
  if (store.db || !databaseId(store)) return;
  try {
    openStore(store);
    // Damage may lie anywhere in the file, and shows only where it is read.
    readState(store);
  } catch (error) {
    if (isDamage(error)) closeDamaged(store);
    // What else is wrong with a state is told to whoever asks for it.
    else if (!store.db) throw error;
  }
}

/** Not put aside unasked: it may just be on its way from another machine. */
export function closeDamaged(store: StoreContext): void {
  closeDatabase(store);
  store.damaged = databaseVersion(store.root);
}

/** Makes room for a new database where the old one is damaged. */
export function setAsideDamaged(store: StoreContext): void {
  if (store.damaged === undefined) return;
  setAsideDatabase(storePath(store, DATABASE_FILE));
  store.damaged = undefined;
}

/**
 * The copies stay in the store for good, in case an upgrade turns out to be wrong. Those of one that failed go: it changed
 * nothing, and is tried again with every look at the store.
 */
function copyBefore(store: StoreContext, db: Database, upgradeStore: () => void): void {
  const copy = storePath(store, `${BACKUP_FOLDER}/before-pages-v${SCHEMA_VERSION}-${randomUUID()}.sqlite`);
  const modelCopy = `${copy}.model.json`;
  mkdirSync(storePath(store, BACKUP_FOLDER), { recursive: true, mode: 0o700 });
  try {
    db.prepare("VACUUM INTO ?").run(copy);
    const model = readStoreFile(store, MODEL_FILE);
    if (model) writeFileSync(modelCopy, model.bytes, { flag: "wx", mode: 0o600, flush: true });
    upgradeStore();
  } catch (error) {
    for (const path of [copy, modelCopy]) rmSync(path, { force: true });
    throw error;
  }
}
