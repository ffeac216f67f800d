/*
 * Plans the page and saved views of a record from the built-in travel templates, without storing
 * anything. The page id comes from the record's reference, and recordBinding ties the page to that
 * record. A trip becomes a collection page with a page of notes, while a client or person gets one
 * page that lists related records. Those views are made first because the page refers to them by
 * id.
 */
import type { SavedZolView } from "@shared/content/saved-views";
import { buildTravelPages } from "@shared/content/travel-pages";
import { advisorNotesPage } from "@shared/content/trip-notebook";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import { type RecordPageKind, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { type PagePlan, pageTitle, recordPageId, storeId } from "./page-plan";
import { relatedRecordsView } from "./saved-view";

const MAX_COLUMNS = 5;

/** The page of a client, trip or person in a workspace without a blueprint. */
export function builtInPagePlan(
  state: ContentSnapshot,
  model: ZolModel,
  record: ZolRecord,
  kind: RecordPageKind,
  now: number,
  parentId: string | null,
): PagePlan {
  const { reference } = record;
  const pageId = recordPageId(reference);
  const title = pageTitle(record.title, reference.recordId);
  const [first] = buildTravelPages(
    { id: pageId, parentId, template: kind, title, fullTrip: false },
    storeId(state),
    now,
    t,
  );
  const page: ContentPage = { ...first, recordBinding: reference };
  if (kind === "trip") {
    // The record's own data is shown live, so that only the notes are written here.
    const trip: ContentPage = { ...page, body: "", document: null, layout: "collection" };
    return { pageId, pages: [trip, advisorNotesPage(trip, `${pageId}-notes`, now, t)], views: [] };
  }
  const views = relatedViews(model, record, kind, pageId);
  return { pageId, pages: [{ ...page, queryViews: views.map(({ id }) => ({ id })) }], views };
}

function relatedViews(
  model: ZolModel,
  { reference }: ZolRecord,
  kind: "client" | "person",
  pageId: string,
): SavedZolView[] {
  const experience = workspaceExperience(model);
  if (experience.kind !== "travel") return [];
  const { clientTrips, clientPeople, personClients, personTrips } = experience;
  const views: SavedZolView[] = [];
  // The order matters, since the first view that is made gets the shorter id below.
  for (const query of kind === "client" ? [clientTrips, clientPeople] : [personClients, personTrips]) {
    const entity = model.entities.find(({ key }) => key === query?.entity);
    // A query that the model lacks, or whose entity it doesn't define, is passed over, so the list
    // can be empty.
    if (!query || !entity) continue;
    const id = views.length === 0 ? `${pageId}-view` : `${pageId}-view-${query.entity}`;
    // Columns that point back to the record's own entity go before the cut: of seven columns with
    // one such link, six remain and the first five are shown.
    const columns = entity.columns.filter((column) => entity.fields[column]?.entity !== reference.entity);
    views.push(
      relatedRecordsView(id, model, reference, query, entity, {
        columns: columns.slice(0, MAX_COLUMNS),
        layout: "table",
      }),
    );
  }
  return views;
}
