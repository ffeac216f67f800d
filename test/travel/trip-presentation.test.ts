import type { BookingTask, TripArrangement, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import {
  advisorWorkRows,
  bookingStatus,
  bookingWorkState,
  confirmationTimingIssue,
  latestBookingTask,
  nextBookingAction,
  outsideTripDates,
  unscheduledTripChanges,
} from "@shared/travel/trip-presentation";
import { describe, expect, it } from "vitest";

const PLANNED = { date: "2027-04-02", time: "15:00" };

const booking = (changes: Partial<TripArrangement> = {}) =>
  ({
    id: "inn",
    title: "Inn",
    revision: "7",
    status: "confirmed",
    supplier: null,
    ...PLANNED,
    ...changes,
  }) as TripArrangement;

const task = (changes: object = {}) =>
  ({
    id: "task-inn",
    itemId: "inn",
    operation: "add",
    expected: PLANNED,
    delivery: "pending",
    accepted: false,
    evidence: null,
    ...changes,
  }) as BookingTask;

const order = (changes: object = {}) =>
  ({
    id: "order",
    status: "approved",
    workEnd: null,
    tasks: [],
    changes: [],
    ...changes,
  }) as unknown as TripOrder;

const evidence = { source: "request_follow_up" };
const direct = { source: "existing_confirmation" };
const supersededBy = { version: 2, orderId: "later" };
const removal = { operation: "remove", expected: null, evidence };
const sent = { delivery: "sent", evidence };

describe("a booking", () => {
  it.each([
    ["without a task", undefined, {}, "confirmed review 0/0", undefined, "review"],
    ["not asked for", {}, {}, "notRequested attention 0/3", "delivery", "request"],
    [
      "not cancelled yet",
      { ...removal, evidence: null },
      {},
      "notRequested attention 0/3",
      "delivery",
      "cancel",
    ],
    ["asked for in vain", { delivery: "failed" }, {}, "failed attention 0/3", "delivery", "request"],
    ["perhaps asked for", { delivery: "uncertain" }, {}, "uncertain attention 0/3", "reconcile", "reconcile"],
    ["asked for", { delivery: "sent" }, {}, "awaiting progress 1/3", "evidence", "followUp"],
    ["confirmed", sent, {}, "confirmed progress 2/3", "accept", "verify"],
    ["confirmed before", { evidence: direct }, {}, "confirmed progress 1/2", "accept", "verify"],
    ["cancelled", removal, { status: "cancelled", date: null }, "cancelled progress 1/3", "accept", "verify"],
    ["not cancelled after all", removal, {}, "recheck attention 0/3", "evidence", "recheck"],
    ["compared", { ...sent, accepted: true }, {}, "verified done 3/3", undefined, "done"],
    ["at another time", sent, { time: "15:30" }, "recheck attention 1/3", "evidence", "recheck"],
    ["changed since", { ...sent, observedRevision: "6" }, {}, "recheck attention 1/3", "evidence", "recheck"],
    [
      "changed once done",
      { ...sent, accepted: true, observedRevision: "6" },
      {},
      "recheck attention 1/3",
      undefined,
      "recheck",
    ],
    ["unchanged", { ...sent, observedRevision: "7" }, {}, "confirmed progress 2/3", "accept", "verify"],
    ["planned anew", { ...sent, supersededBy }, {}, "confirmed review 2/3", undefined, "review"],
    [
      "done, planned anew",
      { ...sent, accepted: true, supersededBy },
      {},
      "verified done 3/3",
      undefined,
      "review",
    ],
  ])("%s", (_name, changes, record, state, next, action) => {
    const governing = changes && task(changes);
    const actual = booking(record);
    const { status, group, completed, total } = bookingWorkState(actual, governing);
    expect(`${status} ${group} ${completed}/${total}`).toBe(state);
    expect(governing && nextBookingAction(governing, actual)).toBe(next);
    const rows = advisorWorkRows({
      data: { orders: [order({ tasks: governing ? [governing] : [] })] },
      observed: { items: [actual] },
    } as unknown as TripOperationState);
    expect(rows.map((row) => row.action)).toEqual([action]);
  });

  it("is not as planned when its record is gone", () => {
    expect(bookingStatus(undefined, task(sent))).toBe("recheck");
    expect(bookingStatus(undefined, undefined)).toBe("observed");
  });

  it("follows the last task that wasn't cancelled", () => {
    const [first, second, third] = ["a", "b", "c"].map((id) => task({ id }));
    const orders = [
      order({ id: "first", tasks: [first, second] }),
      order({ id: "second", status: "cancelled", tasks: [third] }),
    ];
    expect(latestBookingTask(orders, "inn")).toMatchObject({ order: { id: "first" }, task: { id: "b" } });
    expect(latestBookingTask(orders, "Inn")).toBeUndefined();
  });
});

it("puts what is up to the advisor first, then what waits for a supplier", () => {
  const items = ["done", "waiting", "undated", "late", "early", "another early"].map((id) =>
    booking({ id, title: id }),
  );
  const on = (workEnd: string | null, itemId: string, changes = {}) =>
    order({ workEnd, tasks: [task({ itemId, ...changes })] });
  const orders = [
    on("2027-01-01", "done", { ...sent, accepted: true }),
    on("2027-01-01", "waiting", { delivery: "sent" }),
    on("", "undated"),
    on("2027-03-01", "late"),
    on("2027-02-01", "early"),
    on("2027-02-01", "another early"),
  ];
  const state = { data: { orders }, observed: { items } } as unknown as TripOperationState;
  expect(advisorWorkRows(state).map(({ title }) => title)).toEqual([
    "another early",
    "early",
    "late",
    "undated",
    "waiting",
    "done",
  ]);
});

it("tells changes that can't be approved yet", () => {
  const changes = [
    { id: "removed", operation: "remove", after: null },
    { id: "no time", operation: "add", after: { date: "2027-04-02", time: null } },
    { id: "complete", after: PLANNED },
  ];
  expect(unscheduledTripChanges(order({ changes })).map(({ id }) => id)).toEqual(["no time"]);
  expect(unscheduledTripChanges(undefined)).toEqual([]);
});

it.each([
  ["2027-04-01", { start: "2027-04-02", end: null }, true],
  ["2027-04-03", { start: "2027-04-02", end: null }, false],
  ["2027-04-03", { start: null, end: "2027-04-02" }, true],
  ["", { start: "2027-04-02", end: null }, false],
  ["2027-04-01", undefined, false],
])("knows whether %s is outside %o", (date, dates, isOutside) => {
  expect(outsideTripDates(date, dates)).toBe(isOutside);
});

it.each([
  [{ date: "2027-04-02", time: null }, PLANNED, "missing-plan"],
  [PLANNED, { date: "2027-04-02", time: "" }, "incomplete"],
  [PLANNED, { date: "2027-04-03", time: "9:00" }, "date-time"],
  [PLANNED, { date: "2027-04-03", time: "15:00" }, "date"],
  [PLANNED, { date: "2027-04-02", time: "15:01" }, "time"],
  [PLANNED, PLANNED, undefined],
])("compares a confirmation with the plan", (expected, entered, issue) => {
  expect(confirmationTimingIssue(expected, entered)).toBe(issue);
});
