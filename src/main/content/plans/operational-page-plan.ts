/*
 * Compares the pages of a trip's notebook with the travel section roles and returns the changes
 * that mark, move or create pages, without storing them. Pages that exist come first, then the
 * sections that are neither there nor in the trash. Both passes use the id of the money page,
 * which is therefore settled before them. A conflict throws, so the caller never gets half a plan.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { shortDigest } from "@main/util/digest";
import { notebookPages, trashedSections } from "@shared/content/record-owner";
import {
  legacyTravelSection,
  MONEY_SECTION_ROLES,
  sectionLabel,
  TRAVEL_BLUEPRINT_KEY,
  TRAVEL_SECTION_ROLES,
  type TravelSectionRole,
} from "@shared/content/travel-section";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { nextPage, type PageChange } from "./page-change";
import { newPage } from "./page-plan";

/** Marks and groups the pages that a trip has for its sections, and adds those that it lacks. */
export function operationalPagePlan(state: ContentSnapshot, trip: ContentPage, now: number): PageChange[] {
  const { pages } = state;
  const record = trip.recordBinding;
  if (record?.entity !== "trip" || trip.trashRootId) throw new WorkspaceContentError("invalid");

  // Derived from trip and role, so a section gets the same id in each run and a page that already
  // holds it can be noticed.
  const sectionId = (section: TravelSectionRole) => `section-${shortDigest(`${trip.id}:${section}`)}`;
  const markerOf = (section: TravelSectionRole) =>
    ({ format: "travel-section/1", section, reference: record }) as const;
  const sections = notebookPages(pages, trip.id)
    .filter((page) => page !== trip)
    .flatMap((page) => {
      // The page's own marker comes before the legacy rule; a page with no section by either stays
      // out of the plan.
      const section = page.operational?.section ?? legacyTravelSection(page);
      return section ? [{ page, section }] : [];
    });
  const trashed = trashedSections(pages, record);
  const isThere = (role: TravelSectionRole) => sections.some(({ section }) => section === role);
  const moneyPage = sections.find(({ section }) => section === "money")?.page;
  /** Nothing can lie under a page in the trash. */
  const moneyId = moneyPage?.id ?? (trashed.includes("money") ? null : sectionId("money"));

  const plan = sections.flatMap(({ page, section }): PageChange[] => {
    if (showsOtherRecords(state, page, record)) throw new WorkspaceContentError("conflict");
    const wanted = {
      operational: markerOf(section),
      parentId: (MONEY_SECTION_ROLES.includes(section) && moneyId) || page.parentId,
      title: section === "itinerary" && page.title === "Trip days" ? "Itinerary" : page.title,
    };
    // The text comparison depends on key order, so a marker with equal values in another order
    // counts as changed and costs a revision.
    const isSettled =
      JSON.stringify(page.operational) === JSON.stringify(wanted.operational) &&
      page.parentId === wanted.parentId &&
      page.title === wanted.title;
    return isSettled ? [] : [nextPage(page, wanted, now)];
  });

  for (const section of TRAVEL_SECTION_ROLES) {
    if (isThere(section) || trashed.includes(section)) continue;
    const id = sectionId(section);
    // No page was recognised for this section, yet its id is taken; going on would give two pages
    // one id.
    if (pages.some((page) => page.id === id)) throw new WorkspaceContentError("conflict");
    const after: ContentPage = {
      ...newPage(now),
      id,
      parentId: (MONEY_SECTION_ROLES.includes(section) && moneyId) || trip.id,
      title: sectionLabel(section),
      operational: markerOf(section),
      source: {
        kind: "template",
        id: `blueprint/${TRAVEL_BLUEPRINT_KEY}/2.0.0/trip/children/${section}`,
      },
    };
    plan.push({ before: null, after });
  }
  return plan;
}

/** A view that is tied to another record would show it as part of this trip. */
function showsOtherRecords(
  { savedViews }: ContentSnapshot,
  page: ContentPage,
  record: ZolReference,
): boolean {
  return (page.queryViews ?? []).some((placed) => {
    // The last entry with an id counts. A view that isn't found or has no context doesn't stand in
    // the way.
    const context = savedViews.findLast(({ id }) => id === placed.id)?.context;
    return context === "page" || (context && zolIdentity(context) !== zolIdentity(record));
  });
}
