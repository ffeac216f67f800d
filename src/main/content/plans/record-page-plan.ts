/*
 * Finds the page of a record or plans a new one together with what it needs above it. The parent
 * is settled first, since its id goes into the page's plan, and then the blueprint or the built-in
 * templates supply the content. Added parents stand before the pages under them in the result,
 * which is the order for appending.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { shortDigest } from "@main/util/digest";
import { pageForRecord } from "@shared/content/record-owner";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { belongsToModel, pageTemplateOf, recordPageKind } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { blueprintPagePlan } from "./blueprint-page-plan";
import { builtInPagePlan } from "./built-in-page-plan";
import { newPage, notTrashed, type PagePlan, type PlannedParent } from "./page-plan";
import { travelParent } from "./travel-parent";

/** The page of a record and what has to be added for it. Nothing that exists is ever rewritten. */
export function recordPagePlan(
  state: ContentSnapshot,
  model: ZolModel,
  record: ZolRecord,
  now: number,
): PagePlan {
  const { reference } = record;
  if (!state.initialized || !belongsToModel(model, reference)) throw new WorkspaceContentError("invalid");
  const existing = pageForRecord(state.pages, reference);
  // If the page found is in the trash, this throws instead of planning a second one.
  if (existing) return { pageId: notTrashed(existing).id, pages: [], views: [] };

  const kind = recordPageKind(model, reference.entity);
  // Past this line a record without a kind has a blueprint, which the last branch below relies on.
  if (!kind && !model.blueprint) throw new WorkspaceContentError("unsupported");
  const parent = kind
    ? travelParent(state, model, kind, now)
    : collectionParent(state.pages, model, record, now);
  // With a blueprint, a trip, client or person still goes under the travel pages, but its content
  // comes from the blueprint.
  const plan =
    kind && !model.blueprint
      ? builtInPagePlan(state, model, record, kind, now, parent.id)
      : blueprintPagePlan(model, record, now, parent.id);
  return { ...plan, pages: [...parent.added, ...plan.pages] };
}

/** Records of one kind can share a collection page; without one, their pages stand at the top. */
function collectionParent(
  pages: ContentPage[],
  model: ZolModel,
  record: ZolRecord,
  now: number,
): PlannedParent {
  const collection = pageTemplateOf(model, record.reference.entity)?.collection;
  if (!collection) return { id: null, added: [] };
  // Entities whose templates name the same collection key share this id. The JSON array keeps the
  // parts apart: "a", "bc" and "ab", "c" give different texts.
  const id = `collection-${shortDigest(JSON.stringify([model.authorityId, model.workspaceId, collection.key]))}`;
  const sourceId = `blueprint-collection/${id}`;
  // Looks for either mark, so that a page with only one of them is found and refused as a
  // conflict, not doubled.
  const [existing, ...others] = pages.filter((page) => page.id === id || page.source?.id === sourceId);
  if (existing) {
    const isCollection =
      existing.id === id &&
      existing.source?.id === sourceId &&
      !existing.recordBinding &&
      existing.layout === "collection";
    if (others.length > 0 || !isCollection) throw new WorkspaceContentError("conflict");
    return { id: notTrashed(existing).id, added: [] };
  }
  const page: ContentPage = {
    ...newPage(now),
    id,
    parentId: null,
    title: collection.label,
    layout: "collection",
    document: [],
    source: { kind: "template", id: sourceId, revision: 1 },
  };
  return { id, added: [page] };
}
