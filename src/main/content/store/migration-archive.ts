import { WorkspaceContentError } from "@main/content/content-error";
import { emptyLog } from "./database";
import { readState } from "./state";
import { hasTable, type StoreContext } from "./store-context";

/** Where the content went when the workspace moved to the hosted service. From then on the store is only read. */
interface MigrationArchive {
  target: string;
  receipt: string;
  at: number;
}

export function migrationArchive({ db }: StoreContext): MigrationArchive | null {
  if (!db || !hasTable(db, "migration_archive")) return null;
  const data = db.prepare<[], string>("SELECT data FROM migration_archive WHERE id = 1").pluck().get();
  return data === undefined ? null : JSON.parse(data);
}

/** Whether anything but the status widget, which ticks on by itself, has changed the store since that revision. */
export function isChangedSince(store: StoreContext, revision: number): boolean {
  const newer = readState(store).revision - revision;
  if (newer === 0) return false;
  if (!store.db || !(newer > 0)) return true;
  // Every store revision has its event.
  const kinds = store.db
    .prepare<[number], string>("SELECT kind FROM events ORDER BY seq DESC LIMIT ?")
    .pluck()
    .all(newer);
  return kinds.length < newer || kinds.some((kind) => kind !== "widget-refresh");
}

/** Ends the store's life after everything in it was moved, unless it has changed since `expectedRevision`. */
export function archiveMigration(
  store: StoreContext,
  expectedRevision: number,
  target: string,
  receipt: string,
): void {
  if (!store.db || isChangedSince(store, expectedRevision)) throw new WorkspaceContentError("conflict");
  const archive: MigrationArchive = { target, receipt, at: store.now() };
  store.db.exec("CREATE TABLE IF NOT EXISTS migration_archive (id INTEGER PRIMARY KEY, data TEXT NOT NULL)");
  store.db
    .prepare("INSERT OR REPLACE INTO migration_archive (id, data) VALUES (1, ?)")
    .run(JSON.stringify(archive));
  emptyLog(store.db);
}
