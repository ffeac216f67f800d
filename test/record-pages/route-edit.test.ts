/*
 * Checks the editing of a trip's route while others may change it, and the progress shown beside
 * it. `routeRows` turns the stored legs into rows, and `withNewerRoute` merges three states of
 * them: as opened, as edited and as now stored. `removedLegs` then compares the stored legs with
 * the edited rows, and `standingResolutions` keeps the choices that still fit that result.
 * `legTexts` feeds the general comparison that tells the user what has changed. The last two tests
 * cover the dates of a leg and the tally of bookings.
 */
import {
  legTexts,
  removedLegs,
  routeRows,
  standingResolutions,
  withNewerRoute,
} from "@renderer/record-pages/route/route-edit";
import { bookingTally, legDates } from "@renderer/record-pages/route/trip-progress";
import { changedTexts } from "@renderer/records/operations/use-basis";
import type { RouteLegRow } from "@shared/records/trip-creation";
import type { TripArrangement, TripSetupState } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { describe, expect, test } from "vitest";

/**
 * The destination follows from the key, so a row can still be recognised by its place after it has
 * been given a new key.
 */
const row = (key: string, more: Partial<RouteLegRow> = {}): RouteLegRow => ({
  key,
  destinationId: `place-${key}`,
  start: "",
  end: "",
  notes: "",
  ...more,
});
/**
 * Each letter becomes one row, so a route can be written as a word: "abc" is three legs in that
 * order.
 */
const rows = (keys: string) => Array.from(keys, (key) => row(key));
const keysOf = (route: RouteLegRow[]) => route.map(({ key }) => key).join("");

const leg = (recordId: string, values: Record<string, unknown> = {}): TripSetupState["legs"][number] => ({
  reference: { authority: "zol", authorityId: "a", workspaceId: "w", entity: "trip_leg", recordId },
  title: recordId,
  revision: "1",
  values,
  references: {},
});

describe("a route that somebody else changes while it is edited", () => {
  // The columns are the route as opened, as edited by the user, as stored by now, and merged. A
  // new leg follows its neighbour from the stored route. In "but not over the user's own" the
  // user's b, a, c stands although the store has c, a, x, b; x comes after a, which gives "baxc".
  test.each([
    ["a leg added elsewhere comes in where it was put", "abc", "abc", "abxc", "abxc"],
    ["also at the very front", "ab", "ab", "xab", "xab"],
    ["a leg that the user removed stays removed", "abc", "ac", "abxc", "axc"],
    ["a leg that the user added stays where it is", "abc", "anbc", "abcx", "anbcx"],
    ["a leg removed elsewhere goes", "abc", "abcn", "ac", "acn"],
    ["another order is taken over", "abc", "abc", "cab", "cab"],
    ["but not over the user's own", "abc", "bac", "caxb", "baxc"],
    ["the last one removed by each", "ab", "a", "b", ""],
  ])("%s", (_name, opened, edited, newer, merged) => {
    expect(keysOf(withNewerRoute(rows(opened), rows(edited), rows(newer)))).toBe(merged);
  });

  test("each value is the user's where they changed it, and otherwise the newer one", () => {
    const opened = [row("a", { start: "2027-01-01", end: "2027-01-05" })];
    const edited = [row("a", { start: "2027-01-01", end: "2027-01-06" })];
    const newer = [row("a", { start: "2027-01-03", end: "2027-01-07" })];
    // The user left the start alone, so the newer 3 January is taken. Both changed the end, and
    // there the user's 6 January wins over the 7th.
    const merged = row("a", { start: "2027-01-03", end: "2027-01-06" });
    expect(withNewerRoute(opened, edited, newer)).toEqual([merged]);
  });

  // Notes are the exception to that rule. When both sides changed them, both texts are kept, the
  // user's first, and the text they replaced is dropped, whether it was empty or not.
  test.each(["", "By bus"])("the notes that both have put in place of %j stand on one line", (before) => {
    const [opened, edited, newer] = [before, "By train", "Window seat"].map((notes) => [row("a", { notes })]);
    expect(withNewerRoute(opened!, edited!, newer!)[0]?.notes).toBe("By train · Window seat");
  });

  test("what the user wrote into a leg that is gone becomes a new leg", () => {
    // Leg b was removed elsewhere and would go if it were untouched, as in the table above. Its
    // note exists nowhere else, so the row stays, under a new key because b no longer names a
    // stored leg.
    const [kept, rescued, ...others] = withNewerRoute(
      rows("ab"),
      [row("a"), row("b", { notes: "mine" })],
      rows("a"),
    );
    expect(others).toEqual([]);
    expect(kept).toEqual(row("a"));
    expect(rescued).toMatchObject({ destinationId: "place-b", notes: "mine" });
    expect(rescued?.key).not.toBe("b");
  });
});

test("a leg that somebody else has removed is told, and none of those behind it", () => {
  // The three legs have equal dates, and removing the first moves the others up. A comparison by
  // position would report b and c too, so legs have to be matched by their identity.
  const legs = ["a", "b", "c"].map((id) => leg(id, { start_date: "2027-01-01" }));
  expect(changedTexts(legTexts({ legs }), legTexts({ legs: legs.slice(1) }))).toEqual(["a: Removed"]);
});

test("only existing legs that are no row any more count as removed, and a choice needs its leg", () => {
  const setup = { legs: [leg("a"), leg("b"), leg("c", { notes: null, start_date: "2027-01-01" })] };
  // Null notes, a missing end and a missing destination all become empty strings, the form in
  // which a row holds no value.
  expect(routeRows(setup)[2]).toEqual(row("c", { destinationId: "", start: "2027-01-01" }));
  // Leg a is kept and n is new, so the stored legs without a row are b and c.
  const edited = rows("an");
  const removed = removedLegs(setup, edited);
  expect(removed.map(({ title }) => title)).toEqual(["b", "c"]);
  // The choice for a falls because a was not removed, and the one for c because b, its target, is
  // itself gone. The choice of n for b stands, since n is a row.
  expect(standingResolutions({ a: "all", b: "n", c: "b" }, removed, edited)).toEqual({ b: "n" });
  // An empty choice and "all" name no leg, so there is no target that could be missing.
  expect(standingResolutions({ b: "", c: "all" }, removed, edited)).toEqual({ b: "", c: "all" });
  expect(standingResolutions({}, removed, edited)).toEqual({});
});

// After the name come the start and end of each leg, the start of the trip, and the dates to show;
// the trip ends on 9 January throughout. Null means that a lone leg covers the same days as the
// trip, so its dates would say nothing new. An empty list means that the leg has no dates. With
// two legs the first one shows its dates even when they equal the trip's.
test.each([
  ["one leg over the whole trip", [["2027-01-01", "2027-01-09"]], "2027-01-01", null],
  ["one leg of a trip without a start", [["2027-01-01", "2027-01-09"]], "", ["2027-01-01", "2027-01-09"]],
  ["one leg with only an end", [["", "2027-01-09"]], "2027-01-01", ["2027-01-09"]],
  ["one leg without dates", [[null, null]], "2027-01-01", []],
  ["the first of two", [["2027-01-01", "2027-01-09"], []], "2027-01-01", ["2027-01-01", "2027-01-09"]],
])("the dates of %s", (_name, days, start_date, shown) => {
  const legs = days.map(([start, end], index) => leg(`${index}`, { start_date: start, end_date: end }));
  expect(legDates(legs[0]!, { legs }, { values: { start_date, end_date: "2027-01-09" } })).toEqual(shown);
});

test("the bookings counted are those planned, and everything else ever observed", () => {
  const item = (id: string, status: string) => ({ id, status, revision: "1" }) as TripArrangement;
  // One booking is confirmed and one cancelled, and both count towards the total.
  const observed = { items: [item("a", "confirmed"), item("b", "cancelled")] };
  const tallyOf = (data: object) =>
    bookingTally({ data: { orders: [], ...data }, observed } as unknown as TripOperationState);
  // With no version the total is what was observed, 2. The confirmed booking isn't counted as
  // done, since no order has a task for it. An empty plan below gives the same result.
  expect(tallyOf({ current: 0, versions: [] })).toEqual({ done: 0, attention: 0, total: 2 });
  expect(tallyOf({ current: 1, versions: [{ number: 1, items: [] }] })).toEqual({
    done: 0,
    attention: 0,
    total: 2,
  });
  // The plan has a and c, and a and b were observed. Counted once for each id, that makes a, b and
  // c, so 3.
  const planned = [item("a", "planned"), item("c", "planned")];
  expect(tallyOf({ current: 1, versions: [{ number: 1, items: planned }] })).toEqual({
    done: 0,
    attention: 0,
    total: 3,
  });
  // An accepted removal of the cancelled booking counts as done. The total stays at 2 because b is
  // already among those observed.
  const task = { itemId: "b", operation: "remove", evidence: {}, accepted: true, delivery: "sent" };
  expect(tallyOf({ current: 0, versions: [], orders: [{ status: "approved", tasks: [task] }] })).toEqual({
    done: 1,
    attention: 0,
    total: 2,
  });
});
