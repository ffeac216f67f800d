import type { TravelSectionRole } from "./travel-section";
import type { ContentPage } from "./types";
import { type ZolReference, zolIdentity } from "./workspace-references";

/** The page of a record, in the trash or not; a store holds at most one. */
export function pageForRecord(pages: ContentPage[], record: ZolReference): ContentPage | undefined {
  const identity = zolIdentity(record);
  return pages.find((page) => page.recordBinding && zolIdentity(page.recordBinding) === identity);
}

/** The record page that a page belongs to. A section of a trip keeps its trip wherever it is moved. */
export function recordOwnerForPage(pages: ContentPage[], pageId: string): ContentPage | undefined {
  return ownersIn(pages)(pageId);
}

/** The page of a record, and all that belong to it. */
export function notebookPages(pages: ContentPage[], rootId: string): ContentPage[] {
  const ownerOf = ownersIn(pages);
  return pages.filter(({ id }) => ownerOf(id)?.id === rootId);
}

/** The sections of a trip whose page lies in the trash. They aren't missing: the user can bring them back. */
export function trashedSections(pages: ContentPage[], trip: ZolReference): TravelSectionRole[] {
  const identity = zolIdentity(trip);
  return pages.flatMap(({ trashRootId, operational }) =>
    trashRootId && operational && zolIdentity(operational.reference) === identity
      ? [operational.section]
      : [],
  );
}

/** Tells the owners of many pages without looking all of them through for each. */
function ownersIn(pages: ContentPage[]) {
  const byId = new Map(pages.map((page) => [page.id, page]));
  return (pageId: string): ContentPage | undefined => {
    const passed = new Set<ContentPage>();
    let page = byId.get(pageId);
    while (page && !page.trashRootId && !passed.has(page)) {
      if (page.recordBinding) return page;
      if (page.operational) {
        const owner = pageForRecord(pages, page.operational.reference);
        return owner?.trashRootId ? undefined : owner;
      }
      passed.add(page);
      page = byId.get(page.parentId ?? "");
    }
    return undefined;
  };
}
