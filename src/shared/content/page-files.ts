import { placeOfAlike, readablePageTitle } from "./readable-title";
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

/**
 * Tells where a file lies, with the place of that page, if another file is called alike: each trip may have its "invoice.pdf".
 * Empty for the others.
 */
export function placeOfAlikeFile({
  pages,
  bookings,
  items,
}: Pick<ContentSnapshot, "pages" | "bookings" | "items">): (item: ContentItem) => string {
  const names = new Set<string>();
  const alike = new Set<string>();
  for (const { name, trashed } of items) if (!trashed) (names.has(name) ? alike : names).add(name);
  const titlesOf = (id: string) => {
    const page = pages.find((each) => each.id === id);
    if (page) return [readablePageTitle(page), placeOfAlike(pages, page)];
    return [bookings.find((booking) => booking.id === id)?.name];
  };
  return (item) => (alike.has(item.name) ? placesOf(item).flatMap(titlesOf).filter(Boolean).join(" · ") : "");
}

/** The files that have a place on one of these pages. */
export const filesOn = (items: readonly ContentItem[], pageIds: ReadonlySet<string>): ContentItem[] =>
  items.filter(
    (item) => item.state === "placed" && !item.trashed && placesOf(item).some((id) => pageIds.has(id)),
  );

export const pageFiles = (
  { pages, items }: Pick<ContentSnapshot, "pages" | "items">,
  pageId: string,
): ContentItem[] => filesOn(items, pageFileScope(pages, pageId));
