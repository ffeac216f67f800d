import { StoreFullError, WorkspaceContentError } from "@main/content/content-error";
import { validPageTree } from "@shared/content/page-tree";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { emptyLog } from "./database";
import { isReadableState } from "./limits";
import { migrationArchive } from "./migration-archive";
import { indexReferences } from "./reference-index";
import { pageText, roomyText } from "./shared-pages";
import { readState, rememberState, stateToReturnTo, workingCopy } from "./state";
import { database, type StoreContext } from "./store-context";
import { storeState } from "./stored-state";
import { upgradeState } from "./upgrade-state";

const COMMA = Buffer.from(",");

const isSameList = (left: ContentPage[], right: ContentPage[]): boolean =>
  left.length === right.length &&
  left.every((page, index) => {
    const other = right[index];
    return page === other || (other !== undefined && pageText(page).equals(pageText(other)));
  });

const othersOf = ({ pages, ...others }: ContentSnapshot) => others;

/** In pieces. The pages come first, so that nothing else moves them. */
const stateTexts = (state: ContentSnapshot): Buffer[] => [
  Buffer.from('{"pages":['),
  ...state.pages.flatMap((page, index) => (index > 0 ? [COMMA, pageText(page)] : [pageText(page)])),
  Buffer.from("],"),
  roomyText(othersOf(state)).subarray(1),
];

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
    const hasSamePages = isSameList(before.pages, after.pages);
    if (!hasSamePages || JSON.stringify(othersOf(before)) !== JSON.stringify(othersOf(after))) {
      if (!hasSamePages) indexReferences(db, after.pages);
      after.revision += 1;
      const texts = stateTexts(after);
      if (!isReadableState(texts)) throw new StoreFullError();
      storeState(db, texts);
      db.prepare("INSERT INTO events (kind, at) VALUES (?, ?)").run(kind, store.now());
    }
    rememberState(db, after);
  });
}
