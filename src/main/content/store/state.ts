import { WorkspaceContentError } from "@main/content/content-error";
import { contentId } from "@shared/content/content-id";
import { validPageTree } from "@shared/content/page-tree";
import { validRecordPins } from "@shared/content/record-pins";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { Database } from "better-sqlite3";
import { checkModel } from "./model-files";
import type { StoreContext } from "./store-context";

/** The JSON text of each field of a state. */
export type FieldTexts = Map<string, string>;

interface KnownState {
  version: string;
  fields: FieldTexts;
  /** Parsed when it is first read. */
  state?: ContentSnapshot;
}

/**
 * The state last read or written over a connection. It holds until somebody writes to the database: a large store is
 * looked at several times for every command, and every few seconds.
 */
const known = new WeakMap<Database, KnownState>();

/** Moves on with every change by another process, and with every row that this connection writes. */
function versionOf(db: Database): string {
  const others = db.pragma("data_version", { simple: true });
  return `${others}:${db.prepare("SELECT total_changes()").pluck().get()}`;
}

export function rememberState(db: Database, fields: FieldTexts): void {
  known.set(db, { version: versionOf(db), fields });
}

/** After a rollback, which takes back the rows but not their count. */
export function forgetState(db: Database): void {
  known.delete(db);
}

export function fieldTexts(state: ContentSnapshot): FieldTexts {
  const fields = Object.entries(state).filter(([, value]) => value !== undefined);
  return new Map(fields.map(([field, value]) => [field, JSON.stringify(value)]));
}

function parseFields(fields: FieldTexts): ContentSnapshot {
  const state = Object.fromEntries(Array.from(fields, ([field, text]) => [field, JSON.parse(text)]));
  return upgradeState(state as ContentSnapshot);
}

export function emptySnapshot({ workspaceId, root }: StoreContext): ContentSnapshot {
  return {
    workspaceId,
    contentWorkspaceId: null,
    root,
    initialized: false,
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

/** Gives older records the fields that were added since. Where nothing is missing, nothing changes. */
export function upgradeState(state: ContentSnapshot): ContentSnapshot {
  state.pages ??= state.page
    ? [{ ...state.page, parentId: null, document: null, fileState: state.pageFileState ?? "ready" }]
    : [];
  state.savedViews ??= [];
  state.recordPins ??= [];
  for (const page of state.pages) {
    page.libraryBinding ??= null;
    page.operational ??= null;
    page.recordBinding ??= null;
    page.trashRootId ??= null;
    page.source ??= null;
    page.queryViews ??= [];
    page.tags ??= [];
    page.format ??= "page-json";
    page.isPrompt ??= false;
    page.isTemplate ??= false;
    page.createdAt ??= 0;
    page.updatedAt ??= page.createdAt;
  }
  for (const item of state.items) {
    item.createdAt ??= item.updatedAt;
    item.trashed ??= false;
    item.category ??= item.type === "confirmation" ? "confirmation" : "other";
  }
  state.page = homePage(state.pages);
  state.pageFileState = state.page?.fileState ?? "ready";
  return state;
}

const homePage = (pages: ContentPage[]) => pages.find(({ id }) => id === "home") ?? null;

/** What must hold of a stored state for anything to work on it; everything else was checked when it was written. */
const isSound = (state: ContentSnapshot) =>
  state.initialized === true &&
  contentId(state.contentWorkspaceId) &&
  homePage(state.pages) &&
  validPageTree(state.pages) &&
  Array.isArray(state.items) &&
  Array.isArray(state.bookings) &&
  validRecordPins(state.recordPins);

function parseStored(store: StoreContext, text: string): ContentSnapshot {
  try {
    const state = upgradeState(JSON.parse(text));
    if (isSound(state)) return Object.assign(state, { workspaceId: store.workspaceId, root: store.root });
  } catch {
    // Not the shape of a state: refused like an unsound one.
  }
  throw new WorkspaceContentError("storage");
}

function currentState(store: StoreContext): KnownState | undefined {
  const { db } = store;
  if (!db) return undefined;
  checkModel(store);
  const version = versionOf(db);
  const last = known.get(db);
  if (last?.version === version) return last;
  const text = db.prepare<[], string>("SELECT data FROM state WHERE id = 1").pluck().get();
  if (text === undefined) return undefined;
  const state = parseStored(store, text);
  const current = { version, fields: fieldTexts(state), state };
  known.set(db, current);
  return current;
}

/** The store's state, to be looked at only: everybody gets the same one. `transaction` hands out one to change. */
export function readState(store: StoreContext): ContentSnapshot {
  const current = currentState(store);
  if (!current) return emptySnapshot(store);
  current.state ??= parseFields(current.fields);
  return current.state;
}

/** A copy of the state, for whoever is outside the store. */
export function snapshotOf(store: StoreContext): ContentSnapshot {
  const current = currentState(store);
  return current ? parseFields(current.fields) : emptySnapshot(store);
}

/** A copy to change, with the texts that tell afterwards what was changed. */
export function editableState(store: StoreContext): { state: ContentSnapshot; before: FieldTexts } {
  const before = currentState(store)?.fields ?? fieldTexts(emptySnapshot(store));
  return { state: parseFields(before), before };
}
