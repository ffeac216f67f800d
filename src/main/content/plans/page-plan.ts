import { TrashedPageError, WorkspaceContentError } from "@main/content/content-error";
import { shortDigest } from "@main/util/digest";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import type { SavedZolView } from "@shared/content/saved-views";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";

/** What a record gets in a store: its page, and the pages and saved views that are still to be added for it. */
export interface PagePlan {
  pageId: string;
  /** In the order in which they are to be appended. */
  pages: ContentPage[];
  views: SavedZolView[];
}

/** The page under which a planned one goes (null: at the top), and what has to be added before it. */
export interface PlannedParent {
  id: string | null;
  added: ContentPage[];
}

/** The same on every machine, so that a page planned twice has one id. */
export const recordPageId = (record: ZolReference): string => `record-${shortDigest(zolIdentity(record))}`;

/** A page without a title could be neither saved nor restored. */
export const pageTitle = (title: string, otherwise: string): string =>
  (title.trim() || otherwise).slice(0, MAX_TITLE_LENGTH);

/** What new pages have in common. */
export const newPage = (now: number) =>
  ({
    revision: 1,
    format: "page-json",
    layout: "document",
    document: null,
    body: "",
    blocks: ["brief", "page-files"],
    tags: [],
    isPrompt: false,
    isTemplate: false,
    queryViews: [],
    libraryBinding: null,
    recordBinding: null,
    operational: null,
    createdAt: now,
    updatedAt: now,
    trashRootId: null,
    fileState: "ready",
  }) satisfies Partial<ContentPage>;

/** The id by which references know the store. */
export function storeId({ contentWorkspaceId }: ContentSnapshot): string {
  if (contentWorkspaceId === null) throw new WorkspaceContentError("missing");
  return contentWorkspaceId;
}

export function notTrashed(page: ContentPage): ContentPage {
  if (page.trashRootId) throw new TrashedPageError(page.id);
  return page;
}
