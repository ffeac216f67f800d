import { refuseUnless } from "@main/content/content-error";
import { contentId } from "@shared/content/content-id";
import { validPageTree } from "@shared/content/page-tree";
import { validRecordPins } from "@shared/content/record-pins";
import type { ContentSnapshot } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { checkModel, isDatabaseLost } from "./model-files";
import { sharePage } from "./shared-pages";
import type { StoreContext } from "./store-context";
import { storedState } from "./stored-state";
import { upgradeState } from "./upgrade-state";

interface Version {
  /** Moves on with every change by another process. */
  others: unknown;
  /** Moves on with every row that this connection writes. */
  own: unknown;
}

interface KnownState extends Version {
  state: ContentSnapshot;
}

/**
 * The state last read or written over a connection, with what was found since. It holds until somebody writes to the
 * database: a store is looked at several times for every command, and every few seconds.
 */
const known = new WeakMap<Database, KnownState>();

/** SQLite's count, by which each connection learns of the changes of all others. */
export const changesByOthers = (db?: Database): unknown => db?.pragma("data_version", { simple: true });

const versionOf = (db: Database): Version => ({
  others: changesByOthers(db),
  own: db.prepare("SELECT total_changes()").pluck().get(),
});

function knownAt(db: Database, { others, own }: Version): ContentSnapshot | undefined {
  const last = known.get(db);
  return last && last.others === others && last.own === own ? last.state : undefined;
}

export function rememberState(db: Database, state: ContentSnapshot): void {
  known.set(db, { ...versionOf(db), state });
}

export const forgetState = (db: Database) => known.delete(db);

/** Called before a transaction, it answers what to call after a rollback, which takes back the rows but not their count. */
export function stateToReturnTo(db: Database): () => void {
  const before = versionOf(db);
  const state = knownAt(db, before);
  return () => {
    if (state) known.set(db, { others: before.others, own: versionOf(db).own, state });
    else known.delete(db);
  };
}

/**
 * Has everybody see what a mere look found, and leaves it to the next change to write it. Where a program keeps the folder
 * the same on two machines, an idle one that wrote would overwrite what was saved on the other.
 */
export function noteFindings({ db }: StoreContext, findings: Partial<ContentSnapshot>): void {
  const last = db && known.get(db);
  if (last) known.set(db, { ...last, state: workingCopy({ ...last.state, ...findings }) });
}

function emptySnapshot(store: StoreContext): ContentSnapshot {
  const { workspaceId, root } = store;
  return {
    workspaceId,
    contentWorkspaceId: null,
    root,
    initialized: false,
    ...(store.damaged === undefined
      ? isDatabaseLost(store) && { isDatabaseLost: true }
      : { isDatabaseDamaged: true }),
    starter: "blank",
    revision: 0,
    page: null,
    pages: [],
    items: [],
    bookings: [],
    widget: null,
    pageFileState: "ready",
    savedViews: [],
    recordPins: [],
  };
}

/** What must hold of a stored state for anything to work on it; everything else was checked when it was written. */
const isSound = (state: ContentSnapshot) =>
  state.initialized === true &&
  contentId(state.contentWorkspaceId) &&
  state.page &&
  validPageTree(state.pages) &&
  Array.isArray(state.items) &&
  Array.isArray(state.bookings) &&
  validRecordPins(state.recordPins);

function openState({ workspaceId, root }: StoreContext, stored: ContentSnapshot): ContentSnapshot {
  const state = upgradeState({ ...stored, workspaceId, root });
  refuseUnless(isSound(state), "storage");
  return workingCopy(state);
}

/** The store's state, to be looked at only: everybody gets the same one. `transaction` hands out one to change. */
export function readState(store: StoreContext): ContentSnapshot {
  const { db } = store;
  if (!db) return emptySnapshot(store);
  checkModel(store);
  const version = versionOf(db);
  const last = knownAt(db, version);
  if (last) return last;
  const state = storedState(store, db, (stored) => openState(store, stored));
  if (!state) return emptySnapshot(store);
  known.set(db, { ...version, state });
  return state;
}

const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

/** A copy to change, except for its pages: those are replaced, never changed. */
export const workingCopy = ({ page, pages, ...others }: ContentSnapshot): ContentSnapshot =>
  upgradeState({ ...copy(others), page: null, pages: pages.map(sharePage) });

/** For whoever is outside the store. */
export const snapshotOf = (store: StoreContext) => workingCopy(readState(store));
