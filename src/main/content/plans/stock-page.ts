import { placesOf } from "@shared/content/page-files";
import { referenceOccurrences } from "@shared/content/reference-blocks";
import { buildTravelPages } from "@shared/content/travel-pages";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { tEnglish } from "@shared/i18n/translate";
import { canonicalChange } from "@shared/util/canonical";
import { storeId } from "./page-plan";

const STARTER_QUERIES = new Map([
  ["itinerary", "trip:related:days"],
  ["booking-files", "trip:related:items"],
]);

/**
 * Tells which pages of a trip are still exactly what its template wrote: nothing was changed on them, filed on them or
 * linked to them. Only those may be retired, since a similar text could be the user's own.
 */
export function createStockCheck(
  state: ContentSnapshot,
  trip: ContentPage,
  protectedIds: readonly string[],
): (page: ContentPage) => boolean {
  const linked = linkedPages(state);
  const baselines = templatePages(state, trip);

  const isEditable = (page: ContentPage) =>
    !protectedIds.includes(page.id) &&
    !page.trashRootId &&
    page.fileState === "ready" &&
    !page.isTemplate &&
    !page.isPrompt &&
    !page.libraryBinding &&
    page.format === "page-json" &&
    !state.items.some((item) => placesOf(item).includes(page.id)) &&
    !linked.has(page.id);

  return (page) => {
    const role = travelRole(page);
    const baseline = baselines.find((entry) => travelRole(entry) === role);
    return (
      baseline !== undefined &&
      isEditable(page) &&
      isLaterTemplate(page) &&
      page.id === baseline.id &&
      (role === "trip" || page.title === baseline.title) &&
      hasSameWriting(page, baseline) &&
      canonicalChange([page.tags, page.blocks]) === canonicalChange([baseline.tags, baseline.blocks]) &&
      hasStarterViews(state, trip, page, role)
    );
  };
}

/** The first version of the templates had other texts. */
export const isLaterTemplate = ({ source }: ContentPage): boolean =>
  source?.revision === 2 || source?.revision === 3;

/** Texts and layout are those that the template wrote. */
export const hasSameWriting = (page: ContentPage, baseline: ContentPage): boolean =>
  page.body === baseline.body &&
  canonicalChange(page.document) === canonicalChange(baseline.document) &&
  (page.layout ?? baseline.layout) === baseline.layout;

function linkedPages({ pages, contentWorkspaceId }: ContentSnapshot): Set<string> {
  const targets = pages.flatMap(({ document }) => referenceOccurrences(document).map(({ target }) => target));
  return new Set(
    targets
      .filter(
        (target) => target.authority === "workspace-content" && target.workspaceId === contentWorkspaceId,
      )
      .map(({ itemId }) => itemId),
  );
}

/** In English: a page that was written in another language is left alone. */
function templatePages(state: ContentSnapshot, trip: ContentPage): ContentPage[] {
  const card = referenceOccurrences(trip.document).find(({ blockId }) => blockId === `${trip.id}-client`);
  const client = state.pages.find(({ id }) => id === card?.target.itemId);
  const { id, parentId, title } = trip;
  return buildTravelPages(
    { id, parentId, template: "trip", title, fullTrip: true },
    storeId(state),
    0,
    tEnglish,
    client,
  );
}

/** A page has no view, or the one that came with it, unchanged. */
function hasStarterViews(
  { savedViews }: ContentSnapshot,
  trip: ContentPage,
  page: ContentPage,
  role: string | null,
): boolean {
  const [placed, ...others] = page.queryViews ?? [];
  if (!placed) return true;
  const ownId = `${page.id}-view`;
  const view = savedViews.findLast(({ id }) => id === placed.id);
  const queryId = STARTER_QUERIES.get(role ?? "");
  return (
    others.length === 0 &&
    queryId !== undefined &&
    placed.layout === undefined &&
    (placed.id === ownId || placed.id === `preview-${role}-view`) &&
    (page.revision === 2 || (page.revision === 1 && placed.id === ownId)) &&
    view !== undefined &&
    view.revision === 1 &&
    view.queryId === queryId &&
    view.layout === "table" &&
    Object.keys(view.filters).length === 0 &&
    view.sort.direction === "asc" &&
    (role !== "itinerary" || view.sort.field === "date") &&
    canonicalChange(view.context) === canonicalChange(trip.recordBinding)
  );
}
