import { changedNames } from "@renderer/records/operations/changed-names";
import { changed } from "@test/support/records/changed";
import { travelOperations } from "@test/support/records/travel-operations";
import { tripOperationState } from "@test/support/records/trip-state";
import { expect, test } from "vitest";

test("what somebody else changed is told by its name", () => {
  const trip = tripOperationState();
  expect(changedNames(trip, { ...trip, revision: "99" })).toEqual([]);
  const { title } = trip.observed.items[0]!;
  expect(changedNames(trip, changed(trip, "observed.items.0.date", "2031-01-01"))).toEqual([title]);

  const operations = travelOperations();
  const payment = { id: "new", name: "Deposit", amount_minor: 100 };
  const money = { ...operations.records, payment: [payment] };
  expect(changedNames(operations, { ...operations, records: money })).toContain("Deposit");

  const brief = {
    sections: [
      { label: "Pace", text: "Slow" },
      { label: "Wishes", text: "" },
    ],
  };
  expect(changedNames(brief, changed(brief, "sections.1.text", "Sea"))).toEqual(["Wishes"]);

  // A plan's new version has no id, and repeats what has stayed.
  const again = [...trip.data.versions, { ...trip.data.versions.at(-1)!, number: 2 }];
  expect(changedNames(trip, changed(trip, "data.versions", again))).toEqual([]);

  const [dinner, walk] = ["Dinner", "Walk"].map((text) => ({ id: text, title: text }));
  const days = [
    { day: 1, items: [dinner] },
    { day: 2, items: [walk] },
  ];
  expect(changedNames(days, [days[0], { day: 2, items: [] }])).toEqual(["Walk (Removed)"]);
  const moved = [
    { day: 1, items: [] },
    { day: 2, items: [walk, dinner] },
  ];
  expect(changedNames(days, moved)).toEqual(["Dinner"]);
});
