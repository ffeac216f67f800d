/*
 * Answers the named queries that the model declares. queryRecords first checks the query, filters,
 * sorting and page against the model, then narrows the rows step by step in memory: by visibility,
 * by context, by filters and by search. Sorting and paging come last, so the total covers all the
 * rows that matched and not just the page.
 */
import { validZolFilters, type ZolFilters } from "@shared/content/saved-views";
import { modelOf } from "../model/model";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { type Row, replyRecord, rowAt, rowsOf, titleOf, type Value } from "./records";

const MOST_ROWS = 100;
const USUAL_ROWS = 50;

interface QueryInput {
  queryId: string;
  context?: unknown;
  filters?: ZolFilters;
  search?: string;
  sort?: { field: string; direction: "asc" | "desc" };
  offset?: number;
  limit?: number;
}

/**
 * Two numbers compare by size, anything else as text: 9 comes before 10, but "9" comes after "10".
 * Null counts as an empty text and so sorts before other texts.
 */
const compare = (left: Value, right: Value) => {
  if (typeof left === "number" && typeof right === "number") return left - right;
  const [a, b] = [String(left ?? ""), String(right ?? "")];
  return a < b ? -1 : Number(a > b);
};

function passes(value: Value, filter: ZolFilters[string]): boolean {
  // A list passes if any one of its entries equals the value.
  if (Array.isArray(filter)) return filter.some((each) => compare(value, each) === 0);
  if (filter === null || typeof filter !== "object") return compare(value, filter) === 0;
  if (filter.op === "between") {
    // Days written as year, month and day sort correctly as text. Both bounds are inclusive, a
    // missing bound leaves that side open, and a row without a day never passes.
    const day = String(value ?? "");
    return day !== "" && (!filter.from || day >= filter.from) && (!filter.to || day <= filter.to);
  }
  if (filter.op === "contains") {
    return String(value ?? "")
      .toLowerCase()
      .includes(String(filter.value ?? "").toLowerCase());
  }
  const order = compare(value, filter.value);
  if (filter.op === "eq") return order === 0;
  // Null needs its own check because compare reads it as an empty text: without it, rows lacking a
  // value would pass every "up to" filter on a text.
  return value !== null && (filter.op === "gte" ? order >= 0 : order <= 0);
}

/**
 * The id and the archived flag lie outside the values, yet can be filtered and sorted like any
 * field.
 */
const fieldValue = (row: Row, key: string): Value => {
  if (key === "id") return row.id;
  return key === "archived" ? row.archived : (row.values[key] ?? null);
};

/** What is past stays out of sight until somebody asks for it. */
const isPresent = (row: Row, filters: ZolFilters) =>
  (!row.archived || "archived" in filters) &&
  (row.values.relationship_state !== "removed" || "relationship_state" in filters);

export function queryRecords(workspace: Workspace, input: QueryInput) {
  const { queryId, context, filters = {}, search = "", sort, offset = 0, limit = USUAL_ROWS } = input;
  const model = modelOf(workspace);
  const query = insistFound(model.queries.find(({ id }) => id === queryId));
  const { key, fields } = insistFound(model.entities.find((entity) => entity.key === query.entity));
  // Only the entity's own fields count, so an inherited name such as "constructor" is refused as
  // unknown.
  const isField = (name: string) => name === "id" || name === "archived" || Object.hasOwn(fields, name);
  insist(validZolFilters(filters) && Object.keys(filters).every(isField), "unknown_filter");
  insist(!sort || (isField(sort.field) && /^(asc|desc)$/.test(sort.direction)), "unknown_sort");
  // A limit above the maximum is refused, not cut down to it.
  insist(
    Number.isInteger(offset) && offset >= 0 && Number.isInteger(limit) && limit >= 1 && limit <= MOST_ROWS,
  );

  // Just naming archived or relationship_state among the filters lifts the default hiding; the
  // filter itself then decides below which rows remain.
  let rows = rowsOf(workspace, key).filter((row) => isPresent(row, filters));
  if (query.contextEntity) {
    const owner = rowAt(workspace, context);
    insist(owner.entity === query.contextEntity, "wrong_context");
    const relations = model.entities.find((entity) => entity.key === owner.entity)?.relations;
    // The query's id tells which relation is meant: for an owner "trip" and a relation known as
    // "fees" it would be "trip:related:fees". The relation's field is the one that holds the
    // owner's id.
    const relation = insistFound(relations?.find(({ as }) => queryId === `${owner.entity}:related:${as}`));
    rows = rows.filter(({ values }) => values[relation.field] === owner.id);
  }
  for (const [name, filter] of Object.entries(filters)) {
    rows = rows.filter((row) => passes(fieldValue(row, name), filter));
  }
  const wanted = search.trim().toLowerCase();
  if (wanted) {
    // The title is searched too, so a row can be found by the name of a record it points to.
    // Numbers and flags are not searched.
    rows = rows.filter((row) =>
      [titleOf(workspace, row), ...Object.values(row.values)].some(
        (text) => typeof text === "string" && text.toLowerCase().includes(wanted),
      ),
    );
  }
  if (sort) {
    const direction = sort.direction === "asc" ? 1 : -1;
    // Sorts in place, which is harmless because the filters above made a fresh array. Rows that
    // compare equal keep their order in either direction.
    rows.sort((a, b) => direction * compare(fieldValue(a, sort.field), fieldValue(b, sort.field)));
  }
  return {
    rows: rows.slice(offset, offset + limit).map((row) => replyRecord(workspace, row)),
    total: rows.length,
    checkedAt: Date.now(),
  };
}
