/*
 * Builds a saved view that runs one of the model's queries in the context of a record and carries
 * the model's digest; storing it is left to the caller.
 */
import type { SavedZolView } from "@shared/content/saved-views";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolEntity, ZolModel, ZolQuery } from "@shared/records/zol-model";
import { pageTitle } from "./page-plan";

/** The first version of a view that lists what belongs to one record. */
export function relatedRecordsView(
  id: string,
  model: ZolModel,
  record: ZolReference,
  query: ZolQuery,
  entity: ZolEntity,
  shown: Pick<SavedZolView, "columns" | "layout"> & { sort?: SavedZolView["sort"] },
): SavedZolView {
  // Without a given sort, rows go by the entity's title field, or by id if it has none.
  return {
    id,
    revision: 1,
    title: pageTitle(query.label, query.id),
    authorityId: model.authorityId,
    workspaceId: model.workspaceId,
    modelDigest: model.modelDigest,
    queryId: query.id,
    context: record,
    filters: {},
    sort: shown.sort ?? { field: entity.titleField || "id", direction: "asc" },
    columns: shown.columns,
    layout: shown.layout,
  };
}
