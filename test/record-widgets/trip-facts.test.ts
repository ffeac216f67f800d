/*
 * Checks the facts that a trip's page shows, all worked out from data that has already been read.
 * The cover takes title, client and dates from the operation state, the trip's record or both, and
 * copes when either is null. The plan and the booking progress come from the state alone: planned
 * versions, observed items and orders with their tasks. The documents are found by walking the
 * content pages below the trip's page. `stateOf` builds the states by replacing parts of one
 * complete example.
 */
import {
  bookingProgress,
  tripClient,
  tripDates,
  tripDocuments,
  tripPagePlan,
  tripPageTitle,
} from "@renderer/record-widgets/trip/trip-facts";
import type { ContentItem, ContentPage } from "@shared/content/types";
import type { BookingTask, TripArrangement, TripOrder } from "@shared/records/trip-operation-state";
import { recordReference, tripRecord } from "@test/support/records/records";
import { tripOperationState } from "@test/support/records/trip-state";
import { describe, expect, test } from "vitest";

const PAGE = { title: "Our page" };
/**
 * The example's booking is the pattern for the others. Each copy takes its id as its title and
 * changes just the fields its test is about.
 */
const [dinner] = tripOperationState().observed.items as [TripArrangement];
const item = (id: string, fields: Partial<TripArrangement> = {}) => ({ ...dinner, id, title: id, ...fields });

/**
 * Names that aren't listed here end up in `observed`, such as `route`. The versions start out
 * empty, and `data` is spread last so that a test can put in its own.
 */
function stateOf({ items = [] as TripArrangement[], orders = [] as TripOrder[], data = {}, ...observed }) {
  const state = tripOperationState();
  return {
    ...state,
    data: { ...state.data, versions: [], orders, ...data },
    observed: { ...state.observed, items, ...observed },
  };
}

describe("the cover", () => {
  const route = [
    { id: "a", label: "Lisbon" },
    { id: "b", label: "Porto" },
  ];
  const record = tripRecord();
  // Without references there is no destination to fall back on, so the title of the record is next
  // in line.
  const nowhere = tripRecord({ references: {}, title: "trip-1 · By rail" });

  test("names the route, else the destination, the record or the page", () => {
    expect(tripPageTitle(stateOf({ route }), record, PAGE)).toBe("Lisbon → Porto");
    // Passing undefined still sets the key, which overwrites any route that the example state may
    // have.
    expect(tripPageTitle(stateOf({ route: undefined }), record, PAGE)).toBe("Lisbon");
    // A route that is no list is passed over instead of failing. Of the record's title only the
    // part after the dot is used, so "trip-1 · By rail" gives "By rail".
    expect(tripPageTitle(stateOf({ route: { odd: 1 } }), nowhere, PAGE)).toBe("By rail");
    expect(tripPageTitle(null, null, PAGE)).toBe("Our page");
  });

  test("has client and dates from whichever read succeeded", () => {
    expect([tripClient(null, record), tripClient(stateOf({}), null), tripClient(null, null)]).toEqual([
      "Okafor",
      "Okafor",
      undefined,
    ]);
    const dated = tripRecord({ values: { start_date: "2026-03-01", end_date: "2026-03-20" } });
    // The two dates are settled separately. The start of 14 March can't come from the record,
    // which says the 1st, so the state goes first; the end is the one in the record.
    expect(tripDates(stateOf({}), dated)).toEqual({ start: "2026-03-14", end: "2026-03-20" });
    expect(tripDates(null, null)).toEqual({ start: null, end: null });
  });
});

describe("the plan", () => {
  test("is the version in force with all its items, in the order of the days", () => {
    // The items are given out of order on purpose. Days come first, then times within a day; an
    // item without a time follows the timed ones of its day, and one without a date goes last. The
    // cancelled item stays because it is part of the version.
    const items = [
      item("some day", { date: null, time: null }),
      item("second", { date: "2026-05-02", time: "08:00" }),
      item("first, at any time", { date: "2026-05-01", time: null }),
      item("first", { date: "2026-05-01", time: "19:00", status: "cancelled" }),
    ];
    const versions = [{ number: 3, kind: "approved", createdAt: "", items }];
    const plan = tripPagePlan(stateOf({ data: { current: 3, versions } }));
    expect(plan).toMatchObject({ version: 3, approved: true });
    expect(plan.items.map(({ id }) => id)).toEqual(["first", "first, at any time", "second", "some day"]);
    // Sorting has to work on a copy, or it would reorder the items inside the stored version.
    expect(items[0]?.id).toBe("some day");
  });

  test("is what was observed before there is a version, without what won't happen", () => {
    // With no version the observed items stand in for the plan. Cancelled and dropped ones are
    // left out, unlike in a version, and the number is 0.
    const items = [item("a"), item("b", { status: "cancelled" }), item("c", { status: "dropped" })];
    const { items: planned, ...plan } = tripPagePlan(stateOf({ items }));
    expect(plan).toEqual({ version: 0, approved: false });
    expect(planned.map(({ id }) => id)).toEqual(["a"]);
  });
});

test("bookings that need something come first, then those that wait, then those to look at", () => {
  // The evidence of the example task is cleared, so a copy doesn't count as done by accident. The
  // task for "done" spreads the example once more to get it back.
  const task = (itemId: string, fields: Partial<BookingTask>) =>
    ({ ...tripOperationState().data.orders[0]?.tasks[0], itemId, evidence: null, ...fields }) as BookingTask;
  const order = (status: string, ...tasks: BookingTask[]) =>
    ({ ...tripOperationState().data.orders[0], status, tasks }) as TripOrder;
  // This order decides between bookings of equal urgency, so "waits" has to come before "waits
  // too" in the result.
  const items = ["look", "waits", "urgent", "dropped order", "waits too", "done"].map((id) => item(id));
  const orders = [
    order(
      "approved",
      task("waits", { delivery: "sent" }),
      task("urgent", { delivery: "failed" }),
      task("waits too", { delivery: "sent" }),
      task("done", { ...tripOperationState().data.orders[0]?.tasks[0], itemId: "done", accepted: true }),
    ),
    order("cancelled", task("dropped order", { delivery: "failed" })),
  ];
  const { total, done, pending } = bookingProgress(stateOf({ items, orders }));
  expect([total, done]).toEqual([6, 1]);
  // A failed delivery needs action and comes first, then the two that were sent. "look" has no
  // task. The order of "dropped order" is cancelled, so its failed task no longer makes it urgent.
  // Both go last, in the order of the items.
  expect(pending.map((row) => row.item.id)).toEqual([
    "urgent",
    "waits",
    "waits too",
    "look",
    "dropped order",
  ]);
  expect(bookingProgress(stateOf({}))).toEqual({ total: 0, done: 0, pending: [] });
});

test("documents are the pages under the trip's, except those of other records and what is in the trash", () => {
  const trip = recordReference("trip", "1");
  const page = (id: string, parentId: string | null, fields: Partial<ContentPage> = {}) =>
    ({ id, parentId, trashRootId: null, ...fields }) as ContentPage;
  const file = (id: string, subjectId: string | null, fields: Partial<ContentItem> = {}) =>
    ({ id, subjectId, trashed: false, state: "placed", ...fields }) as ContentItem;
  // The budget has no parent and belongs to the trip through its operational reference. "deep" is
  // two levels down, so the walk has to go on below the notes. The client's page is bound to
  // another record, which cuts off everything under it as well.
  const pages = [
    page("budget", null, { operational: { reference: trip } as ContentPage["operational"] }),
    page("trip", null, { recordBinding: trip }),
    page("notes", "trip"),
    page("deep", "notes"),
    page("client", "trip", { recordBinding: recordReference("client", "1") }),
    page("of the client", "client"),
    page("gone", "trip", { trashRootId: "gone" }),
  ];
  // A file follows the page it is attached to, so those of the client's page and the trashed page
  // stay out. "found again" comes back in because it is also related to the notes. Files in the
  // inbox or thrown away don't count even directly under the trip.
  const items = [
    file("own", "trip"),
    file("of a note", "deep"),
    file("to sort", "trip", { state: "inbox" }),
    file("thrown away", "trip", { trashed: true }),
    file("of the gone page", "gone"),
    file("elsewhere", "client"),
    file("found again", "client", { relatedPageIds: ["notes"] }),
    file("of nothing", null),
  ];
  // The second argument is the id of the trip's page, not of its record. That page is where the
  // walk starts and isn't listed among its own documents.
  const { documents, files } = tripDocuments({ pages, items }, "trip");
  expect(documents.map(({ id }) => id)).toEqual(["budget", "notes", "deep"]);
  expect(files.map(({ id }) => id)).toEqual(["own", "of a note", "found again"]);
});
