import { validRecordPins } from "@shared/content/record-pins";
import { validSavedZolView, validZolFilters, validZolInstances } from "@shared/content/saved-views";
import { expect, test } from "vitest";

const TRIP = { authority: "zol", authorityId: "a", workspaceId: "b", entity: "trip", recordId: "r" };
const between = (from: string, to: string) => ({ date: { op: "between", from, to } });
const many = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`f${index}`, 1]));

test.each<[string, unknown, boolean]>([
  ["none", {}, true],
  ["every form", { a: null, b: ["x", 1], c: { op: "gte", value: 2 }, ...between("", "2025-01-01") }, true],
  ["a list", [], false],
  ["51 of them", many(51), false],
  ["an inherited key", { constructor: 1 }, false],
  ["a hidden key", JSON.parse('{"__proto__":1}'), false],
  ["an empty choice", { a: [] }, false],
  ["a choice of 101", { a: Array.from({ length: 101 }, () => 1) }, false],
  ["a list to compare with", { a: { op: "eq", value: [1] } }, false],
  ["a third key", { a: { op: "eq", value: 1, not: true } }, false],
  ["a range without ends", between("", ""), false],
  ["a range of one day", between("2025-01-01", "2025-01-01"), true],
  ["a range that runs backwards", between("2025-02-01", "2025-01-01"), false],
])("filters: %s", (_, filters, expected) => {
  expect(validZolFilters(filters)).toBe(expected);
});

test("a saved view has exactly its twelve members", () => {
  const view = {
    id: "v",
    revision: 1,
    title: "Trips",
    authorityId: "a",
    workspaceId: "b",
    modelDigest: "d",
    queryId: "trip:all",
    context: TRIP,
    filters: {},
    sort: { field: "name", direction: "asc" },
    columns: [],
    layout: "cards",
  };
  const { context, ...withoutContext } = view;
  expect(context).toBe(TRIP);
  expect([view, { ...view, context: "page" }].every(validSavedZolView)).toBe(true);
  const faulty = [withoutContext, { ...view, note: "" }, { ...view, revision: 0 }, { ...view, filters: [] }];
  expect(faulty.some(validSavedZolView)).toBe(false);
});

test("a page places each view once", () => {
  expect(validZolInstances([{ id: "v" }, { id: "w", layout: "table" }])).toBe(true);
  expect(validZolInstances([{ id: "v" }, { id: "v", layout: "table" }])).toBe(false);
  expect(validZolInstances([{ id: "v", title: "Trips" }])).toBe(false);
  expect(validZolInstances(Array.from({ length: 21 }, (_, index) => ({ id: `v${index}` })))).toBe(false);
});

test("a record is pinned once, and at most 200 are", () => {
  const pin = (recordId: string, title = "Rome") => ({ reference: { ...TRIP, recordId }, title, more: 1 });
  const pins = Array.from({ length: 201 }, (_, index) => pin(`r${index}`));
  expect(validRecordPins(pins.slice(1))).toBe(true);
  expect(validRecordPins(pins)).toBe(false);
  expect(validRecordPins([pin("r"), pin("r", "Again")])).toBe(false);
  expect(validRecordPins([pin("r", "")])).toBe(false);
});
