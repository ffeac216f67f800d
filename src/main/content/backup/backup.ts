import { WorkspaceContentError } from "@main/content/content-error";
import { retainedBytes } from "@main/content/store/revisions";
import { readState } from "@main/content/store/state";
import { database, type StoreContext } from "@main/content/store/store-context";
import { CONTENT_MODEL } from "@shared/content/content-model";
import { BACKUP_FORMAT, type BackupReceipt, type BackupRevision } from "./backup-file";

/** The whole store as one text, from which `restore` makes it again: content, history and finished operations. */
export function backup(store: StoreContext): string {
  const db = database(store);
  // Within one transaction, so that no other process changes the store between two reads.
  const read = db.transaction(() => {
    const state = readState(store);
    if (!state.initialized) throw new WorkspaceContentError("missing");
    const rows = db
      .prepare<[], Omit<BackupRevision, "bytes">>(
        `SELECT id, revision, at, source, digest, format
         FROM revisions LEFT JOIN revision_formats USING (id, revision)`,
      )
      .all();
    const revisions: BackupRevision[] = rows.map(({ format, ...row }) => ({
      ...row,
      // Damaged bytes end it here, rather than with the restore that needs them.
      bytes: retainedBytes(store, row.id, row.revision).toString("base64"),
      format,
    }));
    const receipts = db.prepare<[], BackupReceipt>("SELECT operation, digest, item FROM receipts").all();
    return { format: BACKUP_FORMAT, model: CONTENT_MODEL, state, revisions, receipts };
  });
  return JSON.stringify(read());
}
