import type { ContentPage } from "./types";
import { type ZolReference, zolIdentity } from "./workspace-references";

/** The page of a record, in the trash or not; a store holds at most one. */
export function recordPage(pages: ContentPage[], record: ZolReference): ContentPage | undefined {
  const identity = zolIdentity(record);
  return pages.find((page) => page.recordBinding && zolIdentity(page.recordBinding) === identity);
}

/** The record page that a page belongs to. A section of a trip keeps its trip wherever it is moved. */
export function recordOwnerForPage(pages: ContentPage[], pageId: string): ContentPage | undefined {
  const byId = new Map(pages.map((page) => [page.id, page]));
  let page = byId.get(pageId);
  while (page && !page.trashRootId) {
    if (page.recordBinding) return page;
    if (page.operational) {
      const owner = recordPage(pages, page.operational.reference);
      return owner?.trashRootId ? undefined : owner;
    }
    // Each page is passed once, so that a loop ends.
    byId.delete(page.id);
    page = byId.get(page.parentId ?? "");
  }
  return undefined;
}
