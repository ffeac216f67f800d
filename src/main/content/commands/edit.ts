import { refuseUnless } from "@main/content/content-error";
import { nextPage, type PageChange } from "@main/content/plans/page-change";
import { pageBytes } from "@main/content/store/page-files";
import { retain } from "@main/content/store/revisions";
import type { StoreContext } from "@main/content/store/store-context";
import type { ContentCommand } from "@shared/content/content-command";
import { MAX_PAGES } from "@shared/content/page-tree";
import type { ContentItem, ContentPage, ContentSnapshot } from "@shared/content/types";

/** The commands that change the content in one transaction. */
export type EditCommand = Exclude<ContentCommand, { type: "initialize" | "refresh" | "reconcile" }>;

/** A file item as it was and as it is stored now, with its bytes. */
export interface FileChange {
  before: ContentItem;
  after: ContentItem;
  bytes: Uint8Array;
}

/** The working copy of one command's transaction, and what is to be written as plain files after it. */
export interface Edit {
  store: StoreContext;
  state: ContentSnapshot;
  pages: PageChange[];
  files: FileChange[];
}

export function pageOf({ pages }: ContentSnapshot, id: string): ContentPage {
  const page = pages.find((entry) => entry.id === id);
  refuseUnless(page, "missing");
  return page;
}

/** One that isn't in the trash. */
export const isLivePage = (state: ContentSnapshot, id: string | null): boolean =>
  state.pages.some((page) => page.id === id && !page.trashRootId);

/** Pages, file items and bookings share their ids, those in the trash too. */
export const isUsedId = ({ pages, items, bookings }: ContentSnapshot, id: string): boolean =>
  [pages, items, bookings].some((list) => list.some((entry) => entry.id === id));

export function refuseTooManyPages(state: ContentSnapshot, added: number): void {
  refuseUnless(state.pages.length + added <= MAX_PAGES, "limit");
}

/** Stores a planned change: a new page goes last, a replaced one keeps its place. */
export function applyPageChange(edit: Edit, change: PageChange): void {
  const { store, state } = edit;
  const { before, after } = change;
  if (before) {
    state.pages = state.pages.map((page) => (page.id === before.id ? after : page));
  } else {
    refuseUnless(!isUsedId(state, after.id), "conflict");
    state.pages.push(after);
  }
  const isForTrash = after.trashRootId !== null;
  retain(store, after.id, after.revision, pageBytes(after), "user", after.format, isForTrash);
  edit.pages.push(change);
}

export function updatePage(edit: Edit, page: ContentPage, fields: Partial<ContentPage>): void {
  applyPageChange(edit, nextPage(page, fields, edit.store.now()));
}
