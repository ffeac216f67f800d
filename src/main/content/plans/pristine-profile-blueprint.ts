/*
 * Prepares the change of an untouched client or person page to the blueprint's form. The page is
 * found through its record and compared with a starter built afresh in memory; any sign of use
 * gives null. Otherwise the caller receives the page as it was, its next revision and the views
 * that belong to it, and nothing is stored here.
 */
import { pageForRecord } from "@shared/content/record-owner";
import type { SavedZolView } from "@shared/content/saved-views";
import { buildTravelPages } from "@shared/content/travel-pages";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { tEnglish } from "@shared/i18n/translate";
import { belongsToModel, pageTemplateOf, recordPageKind } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { blueprintPagePlan } from "./blueprint-page-plan";
import { nextPage } from "./page-change";
import { storeId } from "./page-plan";
import { hasSameWriting, isLaterTemplate } from "./stock-page";

interface ProfileRepair {
  previous: ContentPage;
  replacement: ContentPage;
  views: SavedZolView[];
}

/** The blueprint's form of a client or person page that is still exactly the starter; null for any other page. */
export function pristineProfileBlueprint(
  state: ContentSnapshot,
  model: ZolModel,
  record: ZolRecord,
  now: number,
): ProfileRepair | null {
  const { reference } = record;
  const page = pageForRecord(state.pages, reference);
  const template = pageTemplateOf(model, reference.entity);
  // A missing template fails the last test too, as undefined isn't 0. Templates with children are
  // refused because only the first planned page is used below.
  if (!page || !belongsToModel(model, reference) || template?.children.length !== 0) return null;
  if (!isStarterProfile(state, page) || recordPageKind(model, reference.entity) !== travelRole(page))
    return null;

  const {
    pages: [planned],
    views,
  } = blueprintPagePlan(model, record, now, page.parentId, page.id);
  const { body, document, source, layout, queryViews } = planned;
  // Only these five fields change. Title, tags, parent and record binding stay as they were, and a
  // page at revision 3 becomes revision 4.
  const { after } = nextPage(page, { body, document, source, layout, queryViews }, now);
  return { previous: page, replacement: after, views };
}

/** English texts are the measure: a starter in another language is left alone. */
function isStarterProfile(state: ContentSnapshot, page: ContentPage): boolean {
  const role = travelRole(page);
  if (role !== "client" && role !== "person") return false;
  const { id, parentId, title } = page;
  const [starter] = buildTravelPages(
    { id, parentId, template: role, title, fullTrip: false },
    storeId(state),
    0,
    tEnglish,
  );
  // The title isn't compared itself. A child page counts as use even if it lies in the trash,
  // since the last test looks at parentId alone.
  return (
    hasSameWriting(page, starter) &&
    isLaterTemplate(page) &&
    !page.trashRootId &&
    page.fileState === "ready" &&
    page.format === "page-json" &&
    !page.isPrompt &&
    !page.isTemplate &&
    !page.queryViews?.length &&
    state.pages.every((other) => other.parentId !== id)
  );
}
