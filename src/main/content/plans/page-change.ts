import type { ContentPage } from "@shared/content/types";

/** A page as it was and as it will be stored; `before` is null for a new page. */
export interface PageChange {
  before: ContentPage | null;
  after: ContentPage;
}

/** The next revision of a stored page. */
export function nextPage(before: ContentPage, fields: Partial<ContentPage>, now: number): PageChange {
  return { before, after: { ...before, ...fields, revision: before.revision + 1, updatedAt: now } };
}
