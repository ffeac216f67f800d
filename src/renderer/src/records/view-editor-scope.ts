import type { SavedZolView } from "@shared/content/saved-views";
import type { ZolReference } from "@shared/content/workspace-references";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolModel, ZolQuery } from "@shared/records/zol-model";

/** What a saved view may ask for, on the page where it is edited. */
export interface ZolViewEditorScope {
  /** The record that the view's queries are about. */
  record: ZolReference | undefined;
  /** What the view stores: the record itself, or "page" for whatever record the page belongs to. */
  context: SavedZolView["context"];
  queries: ZolQuery[];
  /** The query to begin with. */
  first: ZolQuery | undefined;
}

/** A view that is pinned to a record keeps it, whatever page it is edited on. */
export function zolViewEditorScope(
  model: ZolModel,
  pageRecord: ZolReference | null | undefined,
  initial?: SavedZolView,
): ZolViewEditorScope {
  const pinned = initial?.context && initial.context !== "page" ? initial.context : undefined;
  const candidate = pinned ?? pageRecord;
  const record = candidate && belongsToModel(model, candidate) ? candidate : undefined;
  const queries = model.queries.filter(
    ({ contextEntity }) =>
      !contextEntity || (record && (contextEntity === "*" || contextEntity === record.entity)),
  );
  const first = initial
    ? queries.find(({ id }) => id === initial.queryId)
    : (queries.find(({ contextEntity }) => record && contextEntity === record.entity) ?? queries[0]);
  return { record, context: record ? (pinned ?? "page") : null, queries, first };
}
