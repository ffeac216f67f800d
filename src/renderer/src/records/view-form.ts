/*
 * Builds the values that the form of a view starts from, either from a query of the model alone or
 * from a saved view checked against the model. Both ways go through presetForm, whose values stand
 * in where the saved view has nothing usable. Names are looked up in the current model, so a
 * column, filter or sort field that has since gone doesn't reach the form.
 */
import type { SavedZolView } from "@shared/content/saved-views";
import type { ZolEntity, ZolField, ZolModel, ZolQuery } from "@shared/records/zol-model";
import { own } from "./display-value";
import type { ZolViewEditorScope } from "./view-editor-scope";

const FILTERED_TYPES = ["status", "ref", "date", "datetime"];

/** What the user decides about a saved view. */
export type ViewForm = Pick<SavedZolView, "queryId" | "title" | "layout" | "columns" | "filters" | "sort">;

export const canFilter = (field: ZolField | undefined) =>
  field !== undefined && FILTERED_TYPES.includes(field.type);

export function entityOfQuery(model: ZolModel, query: ZolQuery | undefined): ZolEntity | undefined {
  return model.entities.find(({ key }) => key === query?.entity);
}

/** A query as the model shows it by itself. */
export function presetForm(model: ZolModel, query: ZolQuery | undefined) {
  const entity = entityOfQuery(model, query);
  return {
    queryId: query?.id ?? "",
    title: query?.label ?? "",
    columns: entity?.columns ?? [],
    filters: {},
    sort: { field: entity?.titleField ?? "id", direction: "asc" as const },
  };
}

/** Of an older view, what the model still has. */
export function startingForm(
  model: ZolModel,
  { first }: ZolViewEditorScope,
  initial?: SavedZolView,
): ViewForm {
  const preset = presetForm(model, first);
  if (!initial) return { ...preset, layout: "table" };
  const { queryId, title, layout, columns, filters, sort } = initial;
  const fields = entityOfQuery(model, first)?.fields;
  // Without the entity there is nothing to check keys against, so saved columns, filters and sort
  // give way to the preset's, which are then empty except for sorting by "id".
  if (!fields) return { ...preset, queryId, title, layout };
  // Lost columns drop out and the rest keep their order. "id" passes as a sort field without being
  // among the fields.
  return {
    queryId,
    title,
    layout,
    columns: columns.filter((key) => own(fields, key)),
    filters: Object.fromEntries(Object.entries(filters).filter(([key]) => canFilter(own(fields, key)))),
    sort: sort.field === "id" || own(fields, sort.field) ? sort : preset.sort,
  };
}
