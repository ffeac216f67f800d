import { travelRole } from "./travel-templates";
import type { ContentItem, ContentPage, ContentSnapshot } from "./types";

/** The pages whose files count as the page's own: it and its subpages, and for "Bookings & files" the whole trip. */
function pageFileScope(pages: readonly ContentPage[], pageId: string): Set<string> {
  const scope = new Set([scopeRoot(pages, pageId)]);
  // A set also visits what is added on the way.
  for (const parentId of scope)
    for (const page of pages) if (page.parentId === parentId && !page.trashRootId) scope.add(page.id);
  return scope;
}

function scopeRoot(pages: readonly ContentPage[], pageId: string): string {
  const page = pages.find(({ id }) => id === pageId);
  const parent = pages.find(({ id }) => id === page?.parentId);
  const servesTrip = page && travelRole(page) === "booking-files" && parent && travelRole(parent) === "trip";
  return servesTrip ? parent.id : pageId;
}

/** Where a file was put: one that was found again has several places. */
export const placesOf = ({ subjectId, relatedPageIds = [] }: ContentItem): string[] =>
  [subjectId, ...relatedPageIds].filter((id) => id !== null);

/** The files that have a place on one of these pages. */
export const filesOn = (items: readonly ContentItem[], pageIds: ReadonlySet<string>): ContentItem[] =>
  items.filter(
    (item) => item.state === "placed" && !item.trashed && placesOf(item).some((id) => pageIds.has(id)),
  );

export const pageFiles = (
  { pages, items }: Pick<ContentSnapshot, "pages" | "items">,
  pageId: string,
): ContentItem[] => filesOn(items, pageFileScope(pages, pageId));
