import { StoreFullError, WorkspaceContentError } from "@main/content/content-error";
import { validPageTree } from "@shared/content/page-tree";
import type { ContentSnapshot } from "@shared/content/types";
import { emptyLog } from "./database";
import { isReadableState } from "./limits";
import { migrationArchive } from "./migration-archive";
import { indexReferences } from "./reference-index";
import { pageText } from "./shared-pages";
import { readState, rememberState, stateToReturnTo, workingCopy } from "./state";
import { database, type StoreContext } from "./store-context";
import { upgradeState } from "./upgrade-state";

const pageTexts = ({ pages }: ContentSnapshot): string[] => pages.map(pageText);

const isSameList = (left: string[], right: string[]): boolean =>
  left.length === right.length && left.every((text, index) => text === right[index]);

const othersText = ({ pages, ...others }: ContentSnapshot): string => JSON.stringify(others);

const stateText = (state: ContentSnapshot): string =>
  `${othersText(state).slice(0, -1)},"pages":[${pageTexts(state)}]}`;

/** Holds the database's write lock while `work` runs, and takes back all of it when it throws. */
function writeTransaction(store: StoreContext, work: () => void): void {
  const db = database(store);
  const returnToState = stateToReturnTo(db);
  try {
    // Within a run of changes this is a step of that run's transaction.
    db.transaction(work).immediate();
  } catch (error) {
    returnToState();
    throw error;
  }
  emptyLog(db);
}

/**
 * One change of the store. `mutate` works on a copy of the state, in which it replaces pages and may change the rest;
 * it may write revisions and receipts beside it. A change that leaves the state as it was makes no store revision.
 */
export function transaction(
  store: StoreContext,
  kind: string,
  mutate: (state: ContentSnapshot) => void,
): void {
  const db = database(store);
  if (migrationArchive(store)) throw new WorkspaceContentError("access-removed");
  writeTransaction(store, () => {
    const before = readState(store);
    const state = workingCopy(before);
    // They tell of the folder as it was found, not of what is stored.
    delete state.isDatabaseLost;
    delete state.isDatabaseDamaged;
    mutate(state);
    upgradeState(state);
    if (state.initialized && !(state.page && validPageTree(state.pages))) {
      throw new WorkspaceContentError("invalid");
    }
    const after = workingCopy(state);
    const hasSamePages = isSameList(pageTexts(before), pageTexts(after));
    if (!hasSamePages || othersText(before) !== othersText(after)) {
      if (!hasSamePages) indexReferences(db, after.pages);
      after.revision += 1;
      const text = stateText(after);
      if (!isReadableState(text)) throw new StoreFullError();
      db.prepare("INSERT OR REPLACE INTO state (id, data) VALUES (1, ?)").run(text);
      db.prepare("INSERT INTO events (kind, at) VALUES (?, ?)").run(kind, store.now());
    }
    rememberState(db, after);
  });
}
