import { changedTexts } from "@renderer/records/operations/use-basis";
import { bookingOptions } from "@renderer/travel/plan/booking-options";
import { closed, detoured, IDLE, type OpenDialog, opened, saved } from "@renderer/travel/plan/plan-flow";
import { planView } from "@renderer/travel/plan/plan-view";
import {
  initialValues,
  isBlocked,
  proposalTexts,
  sentValues,
  subjectIn,
  type TripActionSubject,
} from "@renderer/travel/plan/trip-action-rules";
import { initialItem, itemValues } from "@renderer/travel/plan/trip-item-draft";
import type { PlanChange, TripArrangement, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { plannedItems } from "@shared/travel/trip-presentation";
import { DIGEST, recordReference } from "@test/support/records/records";
import { tripOperationState } from "@test/support/records/trip-state";
import { describe, expect, it } from "vitest";

const state = tripOperationState();
const [booked, draft] = state.data.orders as [TripOrder, TripOrder];
const [task] = booked.tasks;
const upload = { name: "voucher.pdf", contentBase64: "aGk=" };
const text = (key: string) => key;

const withOrders = (...orders: TripOrder[]): TripOperationState => ({
  ...state,
  revision: "13",
  data: { ...state.data, orders },
});

describe("what a mode shows of a trip", () => {
  const item = (id: string, date: string | null, time: string | null, status = "confirmed") =>
    ({ ...state.observed.items[0], id, date, time, status }) as TripArrangement;
  const trip = tripOperationState({
    data: {
      ...state.data,
      versions: [
        { number: 0, kind: "observed", createdAt: "", items: [] },
        {
          number: 1,
          kind: "approved",
          createdAt: "",
          items: [
            item("idea", null, null),
            item("open", "2026-03-15", null),
            item("noon", "2026-03-15", "12:00"),
          ],
        },
      ],
    },
    observed: { ...state.observed, items: [item("off", "2026-03-14", "09:00", "cancelled")] },
  });
  const ids = (view: ReturnType<typeof planView>) => view.shown.map(({ id }) => id);

  it("lists by date and time, and bookings that left the plan only outside the itinerary", () => {
    expect(ids(planView(trip, { mode: "itinerary" }))).toEqual(["noon", "open", "idea"]);
    expect(ids(planView(trip, { mode: "bookings" }))).toEqual(["off", "noon", "open", "idea"]);
  });

  it("shows the version that was chosen as soon as there is one", () => {
    const view = (chosenVersion: number) => planView(trip, { mode: "itinerary", chosenVersion });
    expect(view(0)).toMatchObject({ viewed: 0, isHistorical: true, shown: [] });
    expect(view(2)).toMatchObject({ viewed: 1, isHistorical: false });
    expect(planView(trip, { mode: "bookings", chosenVersion: 0 }).isHistorical).toBe(false);
  });

  it("finds a booking's orders by the booking that each change became", () => {
    const bound = { ...draft, id: "bound", bindings: { dinner: "table" } };
    const orders = (bookingId: string) =>
      planView(withOrders(booked, bound), { mode: "itinerary", bookingId }).orders.map(({ id }) => id);
    expect([orders("dinner"), orders("table")]).toEqual([["order-1"], ["bound"]]);
  });
});

describe("an action on a trip", () => {
  const subject = (fields: Partial<TripActionSubject>): TripActionSubject => ({
    initial: state,
    action: "accept",
    ...fields,
  });

  it("names the change that is withdrawn, not the first item of the plan", () => {
    const change = { ...draft.changes[0], id: "boat" } as PlanChange;
    expect(initialValues(subject({ action: "discard-change", order: draft, change })).itemId).toBe("boat");
  });

  it("sends every value with the booking as it was seen, and a cancellation without another item's time", () => {
    const common = { orderId: "order-1", taskId: "task-1", bookingRevision: "1", reviewDigest: DIGEST };
    const confirm = subject({ action: "confirm", order: booked, task, activityNote: "Called" });
    const sent = sentValues(confirm, initialValues(confirm), [upload]);
    expect(Object.keys(sent)).toHaveLength(16);
    expect(sent).toMatchObject({ ...common, reference: "Called", cancelled: "false", attachments: [upload] });

    const removal = { ...task, itemId: "boat", operation: "remove", expected: null } as typeof task;
    const cancel = subject({ action: "evidence", order: booked, task: removal });
    const ticked = { ...initialValues(cancel), cancelled: "true" };
    expect(sentValues(cancel, ticked, [])).toMatchObject({
      itemId: "boat",
      date: "",
      time: "",
      cancelled: true,
    });
  });

  it("cites a filed document", () => {
    const reference = recordReference("file", "file-9");
    const intakeEvidence = { name: "mail.eml", excerpt: "x".repeat(3_000), reference };
    const filed = subject({ action: "confirm", task, intakeEvidence });
    const sent = sentValues(filed, initialValues(filed), []);
    expect(sent).toMatchObject({
      attachmentIds: ["file-9"],
      reference: expect.stringMatching(/^mail\.eml\nx{1991}$/),
    });
    expect(sent).not.toHaveProperty("attachments");
  });

  it("confirms a booking that a colleague has moved meanwhile as the latest plan has it", () => {
    const supersededBy = { version: 2, orderId: "order-2" };
    const before = { ...booked, tasks: [{ ...task, supersededBy }] } as TripOrder;
    const moved = { ...booked, id: "order-2", tasks: [{ ...task, id: "task-2", delivery: "pending" }] };
    const latest = withOrders(before, moved as TripOrder);
    expect(subjectIn(latest, subject({ action: "evidence", order: booked, task }))).toMatchObject({
      action: "confirm",
      order: { id: "order-2" },
      task: { id: "task-2" },
    });
  });

  it("proposes a change for the draft that a colleague has begun meanwhile, with its reason", () => {
    const latest = subjectIn(withOrders(booked, draft), subject({ action: "propose", itemId: "dinner" }));
    expect(initialValues(latest).reason).toBe(draft.reason);
  });

  it("tells that a colleague has taken away what the proposed change is about", () => {
    const about = subject({ action: "propose" });
    const texts = (trip: TripOperationState) =>
      proposalTexts(about.action, initialValues(about), trip, text as never);
    const { id, title } = plannedItems(state)[0]!;
    expect(initialValues(about).itemId).toBe(id);
    expect(texts(state)).toMatchObject({ "tripOps.arrangement": title });
    const without = {
      ...state,
      data: { ...state.data, versions: [] },
      observed: { ...state.observed, items: [] },
    };
    expect(changedTexts(texts(state), texts(without))).toEqual(["tripOps.arrangement: Removed"]);
  });

  const scheduled = { ...draft, approvalDigest: DIGEST };
  const idea = { ...booked.changes[0], after: { date: "2026-03-14", time: null } } as PlanChange;
  const timing = { date: "2026-03-14", time: "19:30" };
  it.each<[string, Partial<TripActionSubject>, object, boolean]>([
    ["a draft that is ready", { action: "approve", order: scheduled }, {}, false],
    ["one without a digest", { action: "approve", order: draft }, {}, true],
    ["one without changes", { action: "approve", order: { ...scheduled, changes: [] } }, {}, true],
    ["one with an undated item", { action: "approve", order: { ...scheduled, changes: [idea] } }, {}, true],
    ["a confirmation of the plan", { action: "evidence", task }, timing, false],
    ["one of another minute", { action: "confirm", task }, { ...timing, time: "19:31" }, true],
    ["more evidence without a file", { action: "attach-evidence", task }, {}, true],
  ])("is blocked only when something is missing: %s", (_, fields, values, blocked) => {
    const about = subject(fields);
    expect(isBlocked(about, { ...initialValues(about), ...values }, [])).toBe(blocked);
  });
});

describe("reviewing a draft", () => {
  const review: OpenDialog = { action: "approve", order: draft, initial: state };
  const detour = detoured(opened(IDLE, review), review, {
    action: "discard-change",
    change: draft.changes[0],
    approvalNote: "Agreed",
  });
  const dialog = detour.dialog!;

  it("goes on as it was, with its note, after a detour without a save", () => {
    expect(closed(detour, dialog).dialog).toEqual({ ...review, approvalNote: "Agreed" });
  });

  it("goes on with the new state after a change was taken out, also when the dialog then closes", () => {
    const after = withOrders(booked, { ...draft, changes: [] });
    const flow = closed(saved(detour, dialog, after), dialog);
    expect(flow.notice).toEqual({ about: "change-removed" });
    expect(flow.dialog).toMatchObject({ action: "approve", initial: after, approvalNote: "Agreed" });
    expect(flow.dialog?.order?.changes).toEqual([]);
  });

  it("ends when the whole draft was discarded", () => {
    const after = withOrders(booked, { ...draft, status: "cancelled" });
    expect(saved(detour, dialog, after)).toMatchObject({
      dialog: null,
      notice: { about: "draft-discarded" },
    });
  });

  it("tells the number of the approved plan until something else is begun", () => {
    const approved = saved(IDLE, review, state);
    expect(approved.notice).toEqual({ about: "plan-saved", version: 2 });
    expect(opened(approved, review).notice).toBeNull();
  });
});

describe("an item for the draft", () => {
  const details = { name: "Inn", kind: "lodging", legId: null, endDate: "2026-03-16" };
  const change = {
    id: "inn",
    title: "Inn",
    operation: "add",
    before: null,
    after: { date: null, time: null },
    details,
  };
  const leg = { id: "leg-1", label: "Lima" };
  const initial = { ...state, observed: { ...state.observed, route: [leg] } };

  it("begins with the given day and the only leg of the route", () => {
    expect(initialItem({ initial, date: "2026-03-15" })).toMatchObject({
      date: "2026-03-15",
      legId: "leg-1",
    });
    expect(initialItem({ initial, date: "2026-03-15", change: change as PlanChange })).toMatchObject({
      date: "",
      legId: "leg-1",
      endDate: "2026-03-16",
    });
  });

  it("has no leg that was taken out of the route since", () => {
    const route = [leg, { id: "leg-2", label: "Cusco" }];
    const onLeg = (legId: string) => ({ ...change, details: { ...details, legId } }) as PlanChange;
    const legOf = (legId: string) =>
      initialItem({ initial: { ...state, observed: { ...state.observed, route } }, change: onLeg(legId) })
        .legId;
    expect([legOf("leg-2"), legOf("gone")]).toEqual(["leg-2", ""]);
  });

  it("keeps its id when edited, and its departure only while it is a stay", () => {
    const edited = { initial, order: draft, change: change as PlanChange };
    const item = { ...initialItem(edited), name: " Inn " };
    expect(itemValues(item, edited, text)).toMatchObject({
      name: "Inn",
      itemId: "inn",
      endDate: "2026-03-16",
      reason: "Drop the dinner",
      workStart: "2026-02-02",
      workEnd: "",
    });
    expect(itemValues({ ...item, kind: "dining" }, { initial }, text)).toMatchObject({
      itemId: "",
      endDate: "",
      reason: "tripWizard.defaultReason",
    });
  });
});

it("tells bookings that are called alike apart by when they take place", () => {
  const transfer = { title: "Transfer", time: "08:00" };
  const bookings = [
    { ...transfer, id: "1", date: "2027-04-24" },
    { ...transfer, id: "2", date: "2027-05-09" },
    { id: "3", title: "Hotel", date: "2027-04-24" },
  ];
  const labels = bookingOptions(bookings).map(({ label }) => label);
  expect(labels).toEqual(["Transfer · 2027-04-24 08:00", "Transfer · 2027-05-09 08:00", "Hotel"]);
});
