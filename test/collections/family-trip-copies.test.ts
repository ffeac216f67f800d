import {
  blankTrip,
  withDay,
  withItem,
  withoutBlankItems,
} from "@renderer/collections/family-trips/trip-document";
import { groupTrips } from "@renderer/collections/family-trips/trip-groups";
import { currentCopy, isEdited, type WorkingCopy } from "@renderer/collections/family-trips/working-copies";
import { hasValidDates } from "@shared/records/family-travel";
import type { FamilyTripDetail, FamilyTripList } from "@shared/records/family-trip-replies";
import { expect, test } from "vitest";

const named = (title: string) => blankTrip(title);

function trip(revision: number, title: string): FamilyTripDetail {
  return { trip: { revision, title }, draft: named(title), activePlan: null } as unknown as FamilyTripDetail;
}

const edited: WorkingCopy = { revision: 1, base: named("Lake"), document: named("Sea") };
const saved: WorkingCopy = { revision: 2, base: named("Sea"), document: named("Sea") };
const undone: WorkingCopy = { revision: 2, base: named("Sea"), document: named("Lake") };

test.each<
  [what: string, held: WorkingCopy | undefined, read: FamilyTripDetail, title: string, unsaved: boolean]
>([
  ["nothing typed", undefined, trip(1, "Lake"), "Lake", false],
  ["edits", edited, trip(1, "Lake"), "Sea", true],
  ["edits, while others changed the trip", edited, trip(2, "Forest"), "Sea", true],
  ["edits whose save got through although its reply was lost", edited, trip(2, "Sea"), "Sea", false],
  ["a save, before the trip is read again", saved, trip(1, "Lake"), "Sea", false],
  ["an edit undone after its save, before the trip is read again", undone, trip(1, "Lake"), "Lake", true],
  ["a save, and then a change by others", saved, trip(3, "Forest"), "Forest", false],
])("after %s, the editor shows the right plan", (_, held, read, title, unsaved) => {
  const copy = currentCopy(held, read);
  expect([copy.document.title, isEdited(copy)]).toEqual([title, unsaved]);
});

test("edits keep the revision that they began from, so that the service can refuse them", () => {
  expect(currentCopy(edited, trip(2, "Forest")).revision).toBe(1);
});

test("trips are upcoming until the end of their last day", () => {
  const rows = [null, "2027-06-11", "2027-06-12"].map((endDate) => ({ endDate }));
  const groups = groupTrips(rows as FamilyTripList["rows"], "2027-06-12");
  expect(groups.map(({ trips }) => trips.map(({ endDate }) => endDate))).toEqual([
    ["2027-06-12"],
    [null],
    ["2027-06-11"],
  ]);
});

test("a new day follows the last one, and a trip has both dates or none", () => {
  const plan = { ...named("Lake"), days: [4, 1].map((day) => ({ day, items: [] })) };
  expect(withDay(plan).days.map(({ day }) => day)).toEqual([4, 1, 5]);
  expect(withDay(named("Lake")).days).toEqual([{ day: 1, items: [] }]);
  expect(withoutBlankItems(withItem(plan, 4, " "))).toEqual(plan);
  const dates = (startDate: string | null, endDate: string | null) =>
    hasValidDates({ ...named("Lake"), startDate, endDate });
  expect(dates("2027-06-01", null) || dates("2027-06-02", "2027-06-01")).toBe(false);
  expect(dates(null, null) && dates("2027-06-01", "2027-06-01")).toBe(true);
});
