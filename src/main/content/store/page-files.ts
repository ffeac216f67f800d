import { WorkspaceContentError } from "@main/content/content-error";
import { contentId } from "@shared/content/content-id";
import type { ContentPage } from "@shared/content/types";
import { retainedDigest } from "./revisions";
import type { StoreContext } from "./store-context";
import { writeStoreFile } from "./store-files";

/** A page as its plain file and its revision hold it; digests rest on the order of the keys. */
export function pageBytes(page: ContentPage): Buffer {
  if (page.format === "markdown") return Buffer.from(page.body);
  const file = {
    tags: page.tags,
    isPrompt: page.isPrompt,
    isTemplate: page.isTemplate,
    source: page.source,
    createdAt: page.createdAt,
    updatedAt: page.updatedAt,
    id: page.id,
    parentId: page.parentId,
    libraryBinding: page.libraryBinding ?? null,
    recordBinding: page.recordBinding ?? null,
    operational: page.operational ?? null,
    queryViews: page.queryViews ?? [],
    title: page.title,
    body: page.body,
    blocks: page.blocks,
    layout: page.layout,
    document: page.document,
    trashRootId: page.trashRootId,
  };
  return Buffer.from(`${JSON.stringify(file, null, 2)}\n`);
}

export function pagePath(pages: ContentPage[], id = "home"): string {
  if (!contentId(id)) throw new WorkspaceContentError("invalid");
  const isMarkdown = pages.find((page) => page.id === id)?.format === "markdown";
  return isMarkdown ? `documents/note/${id}/body.md` : `pages/${id}/page.json`;
}

/**
 * Writes a page's plain file after its change was committed. A file that the user changed meanwhile stays as it is;
 * the next scan marks the page.
 */
export function publishPage(store: StoreContext, before: ContentPage | null, after: ContentPage): void {
  if (store.proposalBatch) return;
  const replaced = before?.format === after.format ? retainedDigest(store, before.id, before.revision) : null;
  writeStoreFile(store, pagePath([after], after.id), pageBytes(after), replaced);
}
