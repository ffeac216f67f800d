import { tripProposalBody, tripTravelPackBody } from "@main/records/trips/trip-pages";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { recordReference } from "@test/support/records/records";
import { tripOperationState } from "@test/support/records/trip-state";
import { expect, test } from "vitest";

const item = (id: string, fields: Partial<TripArrangement> = {}): TripArrangement => ({
  reference: recordReference("trip_item", id),
  id,
  title: id,
  revision: "1",
  status: "planned",
  date: null,
  time: null,
  supplier: "Secret supplier",
  cost: 900,
  ...fields,
});

const planning = { name: "", kind: "dining", notes: "Secret note" };

const hotel = item("hotel", {
  title: "Hotel *Mar* [sea]\r\nwing",
  date: "2026-03-14",
  time: "15:00",
  legId: "porto",
  planning: { ...planning, description: "Two **quiet** rooms.", endDate: "2026-03-16" },
});
const dinner = item("dinner", {
  date: "2026-03-14",
  time: "19:30",
  planning: { ...planning, legId: "porto" },
});
const museum = item("museum", { date: "2026-03-13", legId: "lisbon" });
const transfer = item("transfer", { date: "2026-03-20", legId: "dropped-leg" });

const draftOrder = {
  id: "order",
  reason: "",
  workStart: null,
  workEnd: null,
  number: 2,
  status: "draft" as const,
  tasks: [],
  review: null,
};

/** An approved plan of four items, two of them confirmed, with a draft that touches three. */
function trip(fields: Partial<TripOperationState["data"]> = {}): TripOperationState {
  const { observed } = tripOperationState();
  const timing = { date: "2026-03-14", time: "20:00" };
  const before = { date: null, time: null };
  return tripOperationState({
    data: {
      current: 1,
      versions: [
        { number: 0, kind: "observed", createdAt: "", items: [museum] },
        { number: 1, kind: "approved", createdAt: "", items: [hotel, dinner, museum, transfer] },
      ],
      orders: [
        {
          ...draftOrder,
          changes: [
            { id: "museum", title: "museum", operation: "remove", before, after: null },
            { id: "dinner", title: "dinner", before, after: timing },
            {
              id: "boat",
              title: "Boat trip",
              operation: "add",
              before: null,
              after: before,
              details: { ...planning, legId: "lisbon", description: " " },
            },
            {
              id: "walk",
              title: "Walk",
              operation: "add",
              before: null,
              after: { date: "2026-03-12", time: null },
              details: { ...planning, legId: "lisbon" },
            },
          ],
        },
      ],
      ...fields,
    },
    observed: {
      ...observed,
      items: [hotel, dinner].map((each) => ({ ...each, status: "confirmed" })),
      route: [
        { id: "lisbon", label: "Lisbon_old", start: "2026-03-12", end: "2026-03-14" },
        { id: "porto", label: "Porto", start: "2026-03-14", end: null },
      ],
    },
  });
}

test("A proposal shows the plan with its draft, leg by leg, and nothing internal", () => {
  expect(tripProposalBody(trip(), "Okafor · Lisbon → Porto")).toMatchInlineSnapshot(`
    "# Okafor · Lisbon → Porto
    Working proposal — for review. Proposed services remain subject to availability and agreement.

    ## Your journey
    Add a short introduction explaining how this journey reflects your priorities.

    ## Your route
    - Lisbon\\_old · 2026-03-12 – 2026-03-14
    - Porto · 2026-03-14 – Date not set

    ## Proposed itinerary

    ### transfer
    2026-03-20
    Proposed — availability and booking to be confirmed.

    ### Walk
    Lisbon\\_old · 2026-03-12
    Proposed — availability and booking to be confirmed.

    ### Boat trip
    Lisbon\\_old · Date not set
    Proposed — availability and booking to be confirmed.

    ### Hotel \\*Mar\\* \\[sea\\] wing
    Porto · 2026-03-14 · 15:00 · Departure 2026-03-16
    Supplier confirmation is recorded for this service date and time.

    Two **quiet** rooms.

    ### dinner
    Porto · 2026-03-14 · 20:00
    Proposed — availability and booking to be confirmed.

    ## Pricing
    Add the reviewed price, currency, inclusions and exclusions. Supplier quotes and final terms must be checked before booking.

    ## Your choices
    Add any options or open questions you would like the client to decide.

    ## Next steps
    Once you have reviewed the plan, we will agree the selections and next booking steps with you.

    ---
    Advisor reference: based on trip plan revision 12. This page is an editable snapshot; later plan changes do not overwrite it. Review this reference section before sharing.
    [Open the source trip](oru-content://zol/z/harbour/trip/trip-1)"
  `);
});

test("What an approved plan has in a leg that is gone is proposed in the leg that its booking moved to", () => {
  const after = { date: "2026-03-21", time: null };
  const details = { ...planning, legId: "dropped-leg" };
  const raft = { id: "raft", title: "Raft", operation: "add" as const, before: null, after, details };
  const { observed, ...state } = trip({ orders: [{ ...draftOrder, changes: [raft] }] });
  const moved = { ...observed, items: [...observed.items, { ...transfer, legId: "porto" }] };
  const body = tripProposalBody({ ...state, observed: moved }, "Trip");
  expect(body).toContain("### transfer\nPorto · 2026-03-20\n");
  expect(body).toContain("### Raft\nPorto · 2026-03-21\n");
  expect(body.indexOf("### transfer")).toBeGreaterThan(body.indexOf("### dinner"));
});

test("A stay that was moved past its departure is proposed without one", () => {
  const [before, after] = ["2026-03-14", "2026-03-21"].map((date) => ({ date, time: "15:00" }));
  const moved = { id: "hotel", title: "", before: before!, after: after! };
  const body = tripProposalBody(trip({ orders: [{ ...draftOrder, changes: [moved] }] }), "Trip");
  expect(body).toContain("Porto · 2026-03-21 · 15:00\n");
});

test("A stay has its departure only with the arrival that it was planned with", () => {
  const [planned, later] = ["2026-03-14", "2026-03-15"].map((date) => ({ date, time: "15:00" }));
  const versions = [{ ...hotel, ...later }, hotel].map((stay, index) => ({
    number: 2 - index,
    kind: "approved" as const,
    createdAt: "",
    items: [stay],
  }));
  const moves = [
    { current: 1, after: later!, line: "2026-03-15 · 15:00" },
    { current: 2, after: null, line: "2026-03-15 · 15:00" },
    { current: 2, after: planned!, line: "2026-03-14 · 15:00 · Departure 2026-03-16" },
  ];
  for (const { current, after, line } of moves) {
    const changes = after ? [{ id: "hotel", title: "", before: hotel, after }] : [];
    const state = trip({ current, versions, orders: [{ ...draftOrder, changes }] });
    expect(tripProposalBody(state, "Trip")).toContain(`\nPorto · ${line}\n`);
  }
});

test("A travel pack shows only what was approved, by date", () => {
  expect(tripTravelPackBody(trip(), "Spring #1")).toMatchInlineSnapshot(`
    "# Spring \\#1
    Draft travel pack. Review the contents before sharing.

    Based on approved plan version 1 · source revision 12.

    ## Proposed itinerary

    ### museum
    2026-03-13
    Proposed — availability and booking to be confirmed.

    ### Hotel \\*Mar\\* \\[sea\\] wing
    2026-03-14 · 15:00
    Supplier confirmation is recorded for this service date and time.

    Two **quiet** rooms.

    ### dinner
    2026-03-14 · 19:30
    Supplier confirmation is recorded for this service date and time.

    ### transfer
    2026-03-20
    Proposed — availability and booking to be confirmed.

    ## Practical advice

    ## Selected contacts

    ---
    [Open the source trip](oru-content://zol/z/harbour/trip/trip-1)"
  `);
});

test("A pack is never written from a plan that nobody approved", () => {
  expect(() => tripTravelPackBody(trip({ current: 0 }), "Trip")).toThrow("invalid");
  expect(() => tripTravelPackBody(trip({ current: 7 }), "Trip")).toThrow("invalid");
});
