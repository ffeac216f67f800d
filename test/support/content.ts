/*
 * Builds plain content objects for tests that need no store on disk. Each function fills in every
 * default and spreads `fields` last, so a test names only what matters to it.
 */
import type { ContentItem, ContentPage, ContentSnapshot } from "@shared/content/types";

/** A page of the top level, titled by its id. */
export function contentPage(id: string, fields: Partial<ContentPage> = {}): ContentPage {
  return {
    id,
    parentId: null,
    trashRootId: null,
    revision: 1,
    title: id,
    body: "",
    document: null,
    blocks: ["brief"],
    format: "page-json",
    tags: [],
    isPrompt: false,
    isTemplate: false,
    createdAt: 1,
    updatedAt: 1,
    source: null,
    fileState: "ready",
    ...fields,
  };
}

/** A file that nobody has placed yet, named by its id. */
export function contentItem(id: string, fields: Partial<ContentItem> = {}): ContentItem {
  // The path follows the id alone: `contentItem("a", { name: "b" })` is still at "inbox/a/a"
  // unless `path` is given too.
  return {
    id,
    revision: 1,
    name: id,
    kind: "asset",
    type: "file",
    category: "other",
    subjectId: null,
    state: "inbox",
    path: `inbox/${id}/${id}`,
    digest: "0".repeat(64),
    size: 1,
    createdAt: 1,
    updatedAt: 1,
    trashed: false,
    fileState: "ready",
    ...fields,
  };
}

/**
 * A list in `fields` replaces the empty one whole, and nothing checks that ids in `page` or
 * `items` match those in `pages`.
 */
export function contentSnapshot(fields: Partial<ContentSnapshot> = {}): ContentSnapshot {
  return {
    workspaceId: "w",
    contentWorkspaceId: "store",
    root: "/w/workspace-content",
    initialized: true,
    starter: "blank",
    revision: 1,
    page: null,
    pages: [],
    items: [],
    bookings: [],
    widget: null,
    pageFileState: "ready",
    savedViews: [],
    recordPins: [],
    ...fields,
  };
}
