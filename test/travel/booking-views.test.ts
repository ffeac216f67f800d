/*
 * Checks the pure functions that turn trip orders, tasks and plan changes into the data a
 * booking's views show, from its history and steps to the advisor's chart. Small builders supply
 * neutral defaults, each test overrides the fields it is about, and the returned plain data is
 * compared. An order's bindings link several of these results: they map the id of an added change
 * to the booking id that tasks refer to.
 */
import { bookingSteps } from "@renderer/travel/plan/arrangements/booking-steps";
import { itineraryDays, itineraryEntries } from "@renderer/travel/plan/arrangements/itinerary-days";
import { bookingEvents, filesOfEvents } from "@renderer/travel/plan/bookings/booking-events";
import { overviewRows } from "@renderer/travel/plan/bookings/overview-rows";
import { changeSummary } from "@renderer/travel/plan/change-summary";
import { ganttScale, isScheduled } from "@renderer/travel/plan/gantt-scale";
import { workRows } from "@renderer/travel/plan/work-rows";
import { t } from "@shared/i18n/translate";
import type {
  BookingTask,
  PlanChange,
  TripArrangement,
  TripOrder,
} from "@shared/records/trip-operation-state";
import { tripOperationState } from "@test/support/records/trip-state";
import { describe, expect, it } from "vitest";

const order = (fields: object) =>
  ({ changes: [], tasks: [], status: "approved", ...fields }) as unknown as TripOrder;
const task = (itemId: string, fields: object = {}) =>
  ({
    id: `task-${itemId}`,
    itemId,
    title: "Dinner",
    delivery: "pending",
    evidence: null,
    ...fields,
  }) as BookingTask;
const change = (id: string, fields: object = {}) =>
  ({ id, title: "Dinner", before: null, after: null, ...fields }) as unknown as PlanChange;
const item = (id: string, date: string | null, time: string | null) =>
  ({ id, title: id, date, time, status: "confirmed" }) as TripArrangement;

describe("a booking's history", () => {
  const file = (recordId: string) => ({ reference: { recordId }, name: `${recordId}.pdf` });
  const asked = { at: "2026-01-02", by: "Ada", outcome: "sent", reference: "mail" };
  const confirmed = { at: "2026-01-04", by: "Ada", reference: "C1", attachments: [file("a")] };
  const added = { at: "2026-01-05", by: "Ada", reference: "", attachments: [file("b"), file("a")] };
  const approval = { at: "2026-01-01", by: "Ada", clientName: "Okafor", note: "" };
  // The first two orders have a task for inn. The third carries the same approval but works on
  // ferry alone, so a seventh event would appear if orders weren't picked by their tasks.
  const orders = [
    order({
      approval,
      version: 1,
      bindings: { new: "inn" },
      changes: [change("new"), change("other")],
      tasks: [
        task("inn", { attempts: [asked, { ...asked, at: "2026-01-03", outcome: "?" }], evidence: confirmed }),
      ],
    }),
    order({
      approval: { ...approval, at: "2026-02-01" },
      tasks: [task("inn", { evidenceAdditions: [added], accepted: true, acceptedAt: "2026-02-03" })],
    }),
    order({ approval, tasks: [task("ferry")] }),
  ];
  const events = bookingEvents(orders, "inn");

  it("gathers every order that worked on it, in the order of time", () => {
    // The attempt whose outcome is "?" comes out as uncertain. The acceptance on 2026-02-03 adds
    // no event of its own.
    const kinds = ["approval", "sent", "uncertain", "confirmed", "attached", "approval"];
    expect(events.map(({ kind }) => kind)).toEqual(kinds);
    // The binding of new to inn picks the change that belongs to this booking. The change called
    // other must be absent, as toMatchObject also compares the length of arrays.
    expect(events[0]).toMatchObject({ client: "Okafor", version: 1, changes: [{ id: "new" }] });
  });

  it("names each file once", () => {
    // The file a is attached with the confirmation and again later. It keeps its first place, so b
    // follows it.
    expect(filesOfEvents(events).map(({ name }) => name)).toEqual(["a.pdf", "b.pdf"]);
  });
});

it("shows the draft's changes in their places among the days of the plan", () => {
  const draft = order({ status: "draft" });
  const at = (date: string | null, time: string | null = null) => ({ date, time });
  // A moved item is listed under its new day, which leaves 2026-03-03 empty and so out of the
  // result. A removed one stays on the day it had.
  const drafts = [
    change("moved", { before: at("2026-03-03"), after: at("2026-03-05", "09:00") }),
    change("gone", { operation: "remove", before: at("2026-03-04") }),
    change("new", { operation: "add", after: at("2026-03-05", "09:00") }),
    change("idea", { operation: "add", after: at(null) }),
  ].map((each) => ({ order: draft, change: each }));
  const items = [
    item("moved", "2026-03-03", "10:00"),
    item("gone", "2026-03-04", "10:00"),
    item("untimed", "2026-03-05", null),
  ];

  const days = itineraryDays(itineraryEntries(items, drafts)).map(({ date, entries }) => [
    date,
    ...entries.map((entry) => entry.item?.id ?? entry.draft?.change.id),
  ]);
  // The two entries at 09:00 come before the one without a time, and the entry without a date
  // comes after the dated days.
  expect(days).toEqual([
    ["2026-03-04", "gone"],
    ["2026-03-05", "moved", "new", "untimed"],
    [null, "idea"],
  ]);
});

it("tells how far a booking is, and whether what left the plan is cancelled yet", () => {
  const state = tripOperationState();
  const removal = { operation: "remove", expected: null } as const;
  state.data.orders = [
    order({ tasks: [task("inn", removal), task("boat", { ...removal, evidence: {}, accepted: true })] }),
  ];
  state.observed.items = [item("inn", null, null), { ...item("boat", null, null), status: "cancelled" }];
  // The removal of inn has no evidence yet, so it is still cancelling. The one of boat is accepted
  // and its item cancelled, so it is done. No task exists for walk, which counts as removed but is
  // put up for review.
  const [inn, boat, walk] = overviewRows([...state.observed.items, item("walk", null, null)], [], state);
  expect([inn?.removal, boat?.removal, walk?.removal]).toEqual(["cancelling", "removed", "removed"]);
  expect([inn?.work.group, boat?.work.group, walk?.work.group]).toEqual(["attention", "done", "review"]);
});

describe("the steps of a booking", () => {
  const planned = { date: "2026-03-04", time: "10:00" };
  const booked = item("inn", planned.date, planned.time);
  const moved = { ...booked, time: "11:00" };
  const evidence = { source: "request_follow_up" };
  const sent = { expected: planned, delivery: "sent" };
  // Each row holds the test's name, the task's fields, the booking as it is now and the expected
  // steps. A confirmation holds only while the booking matches what the task expected: with 10:00
  // expected and 11:00 found, it must be rechecked, and even an accepted task needs verification
  // again. An existing confirmation has no request step.
  it.each([
    [
      "nothing asked",
      { expected: planned },
      booked,
      "Request not recorded, Awaiting supplier confirmation, Verify after confirmation",
    ],
    ["confirmed", { ...sent, evidence }, booked, "✓ Request sent, ✓ Supplier confirmed, Needs verification"],
    [
      "verified",
      { ...sent, evidence, accepted: true },
      booked,
      "✓ Request sent, ✓ Supplier confirmed, ✓ Booking verified",
    ],
    [
      "changed since",
      { ...sent, evidence, accepted: true },
      moved,
      "✓ Request sent, Recheck supplier confirmation, Needs verification",
    ],
    [
      "confirmed before",
      { ...sent, evidence: { source: "existing_confirmation" } },
      booked,
      "✓ Supplier confirmed, Needs verification",
    ],
    [
      "to be cancelled",
      { ...sent, operation: "remove" },
      booked,
      "✓ Request sent, Awaiting cancellation confirmation, Verify after confirmation",
    ],
  ])("%s", (_, fields, actual, steps) => {
    const shown = bookingSteps(task("inn", fields), actual).map(({ label, done }) =>
      done ? `✓ ${t(label)}` : t(label),
    );
    expect(shown.join(", ")).toBe(steps);
  });
});

it("puts each task under the change it was approved for, never by its title", () => {
  // The titles are equal, and one task even shares the id new with the change. The binding decides
  // all the same: the change owns the task for inn, and the other two get rows of their own.
  const tasks = [task("inn"), task("new"), task("ferry")];
  const approved = order({ bindings: { new: "inn" }, changes: [change("new")], tasks });
  const shown = (bookingId?: string) =>
    workRows(approved, bookingId).map(({ key, tasks: own }) => [key, ...own.map(({ itemId }) => itemId)]);
  expect(shown()).toEqual([
    ["change:new", "inn"],
    ["task:task-new", "new"],
    ["task:task-ferry", "ferry"],
  ]);
  expect(shown("inn")).toEqual([["change:new", "inn"]]);
});

// A missing time is left out of the text. A missing date reads "Date not set" for an addition and
// "Unknown" for what is removed.
it.each([
  [
    { before: { date: "2026-03-03", time: "10:00" }, after: { date: "2026-03-05", time: null } },
    "Change · 2026-03-03 10:00 → 2026-03-05",
  ],
  [{ operation: "add", after: { date: null, time: null } }, "Add · Date not set"],
  [{ operation: "remove", before: { date: null, time: "10:00" } }, "Remove · Unknown 10:00"],
])("sums up a change", (fields, text) => {
  expect(changeSummary(change("inn", fields), t)).toBe(text);
});

describe("the chart of the advisor's work", () => {
  const approvedOn = (at: string) => ({ approval: { at: `${at}T23:30:00Z` } });
  const scheduled = (workStart: string, workEnd: string, fields = {}) =>
    [order({ workStart, workEnd, ...fields })].filter(isScheduled);

  it("reaches from the first day to the last, approvals included", () => {
    // The approval comes two days after the work ends and stretches the scale to 12 days, both
    // ends counted. The bar covers 10 of them, 83.33 percent, and the milestone stands after 11,
    // at 91.67.
    const orders = scheduled("2025-03-01", "2025-03-10", approvedOn("2025-03-12"));
    const { start, end, place } = ganttScale(orders);
    expect([start, end]).toEqual(["2025-03-01", "2025-03-12"]);
    const { left, width, milestone } = place(orders[0]!);
    expect([left, width, milestone].map((percent) => percent.toFixed(2))).toEqual(["0.00", "83.33", "91.67"]);
  });

  it("fills the track with a single day", () => {
    // Days are counted inclusively, so an equal start and end make one full day and not a width of
    // zero.
    const orders = scheduled("2025-03-01", "2025-03-01");
    expect(ganttScale(orders).place(orders[0]!)).toEqual({ left: 0, width: 100, milestone: 0 });
  });

  it("leaves out what has no days", () => {
    expect(scheduled("2025-03-01", "")).toEqual([]);
    expect(scheduled("soon", "2025-03-01")).toEqual([]);
  });
});
