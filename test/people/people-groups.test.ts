/*
 * Checks three small rules for showing people on client and trip pages: which group a row falls
 * into, which linked person represents it, and how its dates read. The rows are built by hand and
 * nothing is rendered, so each expectation rests on the field values given in its case.
 */
import { groupedPeople, linkedPerson, peopleGroup } from "@renderer/people/people-groups";
import { relationshipDates } from "@renderer/people/relationship-dates";
import type { ZolReference } from "@shared/content/workspace-references";
import { expect, test } from "vitest";

/**
 * The title repeats the record id, so a test can tell from the title which link was picked.
 */
const linkTo = (entity: string, recordId: string) => {
  const reference: ZolReference = { authority: "zol", authorityId: "a", workspaceId: "w", entity, recordId };
  return { reference, title: recordId };
};

// A client row is grouped by role, a trip row by involvement, and a trip row without a known
// involvement doesn't fall back to its role. The role "constructor" is a property name that plain
// objects inherit, so a careless table lookup would find something for it.
test.each([
  ["client", { role: "grandparent" }, "family"],
  ["client", { role: "nanny" }, "team"],
  ["client", { role: "emergency_contact" }, "contacts"],
  ["client", { role: "constructor" }, "unspecified"],
  ["client", {}, "unspecified"],
  ["trip", { role: "nanny", involvement: "traveling" }, "traveling"],
  ["trip", { involvement: "local_support" }, "local_support"],
  ["trip", { role: "driver" }, "unspecified"],
  ["trip", { role: "driver", involvement: "support" }, "unspecified"],
] as const)("with a %s, %o belongs to %s", (mode, values, group) => {
  expect(peopleGroup({ values }, mode)).toBe(group);
});

// "other" comes first in the input but its group comes last, while "child" stays ahead of "parent"
// although "chef" stands between them.
test("groups come in their order, their people in that of the answer", () => {
  const rows = ["other", "child", "chef", "parent"].map((role) => ({ values: { role }, references: {} }));
  const groups = groupedPeople(rows, "client").map(({ group, rows: found }) => [
    group,
    ...found.map(({ values }) => values.role),
  ]);
  expect(groups).toEqual([
    ["family", "child", "parent"],
    ["team", "chef"],
    ["contacts", "other"],
  ]);
});

test("the person may stand in either field, and the list says which goes first", () => {
  const references = { person_id: linkTo("traveler", "Ana"), traveler_id: linkTo("traveler", "Luis") };
  expect(linkedPerson({ references }, "person_id")?.title).toBe("Ana");
  expect(linkedPerson({ references }, "traveler_id")?.title).toBe("Luis");
  expect(linkedPerson({ references: { person_id: references.person_id } }, "traveler_id")?.title).toBe("Ana");
  expect(linkedPerson({ references: {} }, "person_id")).toBeUndefined();
});

// A start of "2025-3-5" lacks the padding and is dropped, which leaves the end date alone. A
// number counts as no date.
test.each([
  ["2025-03-05", "2025-03-05", "Mar 5, 2025"],
  ["2025-03-05", "2025-03-09", "Mar 5, 2025 – Mar 9, 2025"],
  ["2025-03-05", null, "Mar 5, 2025"],
  ["2025-3-5", "2025-03-09", "Mar 9, 2025"],
  [20250305, undefined, ""],
])("the dates %s and %s read %j", (start_date, end_date, text) => {
  expect(relationshipDates({ values: { start_date, end_date } }, "en")).toBe(text);
});
