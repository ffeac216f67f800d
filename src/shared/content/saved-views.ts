import { isInheritedKey, isObject } from "@shared/util/guards";
import { accepts, areDistinct, boundedList, boundedText, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { localId as id } from "./content-id";
import { MAX_TITLE_LENGTH } from "./content-model";
import { zolReference } from "./workspace-references";

const MAX_FILTERS = 50;
const MAX_FILTER_KEY_LENGTH = 100;
const MAX_INSTANCES = 20;

const boundedId = boundedText(500, 1);
const layout = z.enum(["cards", "table"]);

const scalar = z.union([z.null(), z.boolean(), z.number(), boundedText(500)]);
const rangeEnd = boundedText(40);

const filter = z.union([
  /** Equal to the value. */
  scalar,
  /** Equal to one of them. */
  boundedList(scalar, 100, 1),
  z.strictObject({ op: z.enum(["eq", "gte", "lte", "contains"]), value: scalar }),
  /** Both ends included; an empty one is open. */
  z
    .strictObject({ op: z.literal("between"), from: rangeEnd, to: rangeEnd })
    .check(z.refine(({ from, to }) => (from && to ? from <= to : from !== to))),
]);

/** What a query asks of the fields of its rows. */
export type ZolFilters = Record<string, z.infer<typeof filter>>;

const validFilter = accepts(filter);

export function validZolFilters(value: unknown): value is ZolFilters {
  if (!isObject(value)) return false;
  const filters = Object.entries(value);
  return (
    filters.length <= MAX_FILTERS && filters.every(([key, member]) => isFilterKey(key) && validFilter(member))
  );
}

const isFilterKey = (key: string) =>
  key !== "" && key.length <= MAX_FILTER_KEY_LENGTH && !isInheritedKey(key);

const savedZolView = z.strictObject({
  id,
  /** A store keeps every revision of a view; the last one counts. */
  revision: wholeFrom(1),
  title: boundedText(MAX_TITLE_LENGTH, 1),
  authorityId: boundedId,
  workspaceId: boundedId,
  /** The model that the view was made for. */
  modelDigest: boundedText(64, 1),
  queryId: boundedId,
  /** "page" stands for the record that the page is bound to. */
  context: z.union([z.null(), z.literal("page"), zolReference]),
  filters: z.custom<ZolFilters>(validZolFilters),
  sort: z.strictObject({ field: boundedId, direction: z.enum(["asc", "desc"]) }),
  columns: boundedList(boundedId, 50),
  layout,
});

/** A query of the record service as the user has set it up. */
export type SavedZolView = z.infer<typeof savedZolView>;

export const validSavedZolView = accepts(savedZolView);

const zolViewInstance = z.strictObject({ id, layout: z.optional(layout) });

/** A saved view on a page, whose layout goes before the view's own. */
export type ZolViewInstance = z.infer<typeof zolViewInstance>;

const instances = boundedList(zolViewInstance, MAX_INSTANCES).check(
  z.refine((views) => areDistinct(views.map((view) => view.id))),
);

export const validZolInstances = accepts(instances);
