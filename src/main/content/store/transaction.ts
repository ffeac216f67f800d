import { WorkspaceContentError } from "@main/content/content-error";
import { validPageTree } from "@shared/content/page-tree";
import type { ContentSnapshot } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { migrationArchive } from "./migration-archive";
import { indexReferences } from "./reference-index";
import { editableState, fieldTexts, forgetState, rememberState, upgradeState } from "./state";
import { database, type StoreContext } from "./store-context";

/** Holds the database's write lock while `work` runs, and takes back all of it when it throws. */
export function writeTransaction<Result>(db: Database, work: () => Result): Result {
  try {
    // Within a run of changes this is a step of that run's transaction.
    return db.transaction(work).immediate();
  } catch (error) {
    forgetState(db);
    throw error;
  }
}

/**
 * One change of the store. `mutate` works on a copy of the state and may write revisions and receipts beside it;
 * a change that leaves the state as it was makes no store revision.
 */
export function transaction(
  store: StoreContext,
  kind: string,
  mutate: (state: ContentSnapshot) => void,
): void {
  const db = database(store);
  if (migrationArchive(store)) throw new WorkspaceContentError("access-removed");
  writeTransaction(db, () => {
    const { state, before } = editableState(store);
    mutate(state);
    upgradeState(state);
    if (state.initialized && !(state.page && validPageTree(state.pages))) {
      throw new WorkspaceContentError("invalid");
    }
    const after = fieldTexts(state);
    const isChanged = (field: string) => before.get(field) !== after.get(field);
    if ([...before.keys(), ...after.keys()].some(isChanged)) {
      if (isChanged("pages")) indexReferences(db, state.pages);
      after.set("revision", String(state.revision + 1));
      const members = Array.from(after, ([field, text]) => `${JSON.stringify(field)}:${text}`);
      db.prepare("INSERT OR REPLACE INTO state (id, data) VALUES (1, ?)").run(`{${members.join(",")}}`);
      db.prepare("INSERT INTO events (kind, at) VALUES (?, ?)").run(kind, store.now());
    }
    rememberState(db, after);
  });
}
