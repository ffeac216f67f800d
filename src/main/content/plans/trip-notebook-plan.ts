/*
 * Plans the changes that leave a trip with one page of notes in place of its starter pages. Each
 * page is judged by the state as given, not by changes already in the plan.
 */
import { shortDigest } from "@main/util/digest";
import { advisorNotesForTrip, advisorNotesPage } from "@shared/content/trip-notebook";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { tEnglish } from "@shared/i18n/translate";
import { nextPage, type PageChange } from "./page-change";
import { createStockCheck } from "./stock-page";

/**
 * Turns a trip's starter pages into one page of notes. Only pages that nobody touched are retired; `protectedIds` are
 * those with writing that isn't saved yet.
 */
export function tripNotebookPlan(
  state: ContentSnapshot,
  trip: ContentPage,
  now: number,
  protectedIds: readonly string[] = [],
): PageChange[] {
  const { pages } = state;
  const isStock = createStockCheck(state, trip, protectedIds);
  // A page with children stays, even if those children are retired in this same run.
  const isRetirable = (page: ContentPage) =>
    isStock(page) && pages.every(({ parentId }) => parentId !== page.id);
  const plan: PageChange[] = [];

  const notes = advisorNotesForTrip(pages, trip);
  const newNotes = advisorNotesPage(trip, `advisor-${shortDigest(trip.id)}`, now, tEnglish);
  // Untouched notes are rewritten under their own id, and edited ones are left alone.
  if (notes && isRetirable(notes)) {
    const { title, body, document, source, tags } = newNotes;
    plan.push(nextPage(notes, { title, body, document, source, tags }, now));
  } else if (!notes && pages.every(({ id }) => id !== newNotes.id)) {
    plan.push({ before: null, after: newNotes });
  }
  for (const page of pages) {
    if (page.parentId !== trip.id || page === notes || page.recordBinding || !isRetirable(page)) continue;
    plan.push(nextPage(page, { trashRootId: page.id }, now));
  }
  // The trip may have children, so only the stock check applies: it is emptied, not retired.
  if (isStock(trip)) plan.push(nextPage(trip, { body: "", document: null, layout: "collection" }, now));
  return plan;
}
