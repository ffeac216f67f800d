/*
 * Edits the one open draft of a trip's plan, in place. Adding, moving or removing an item gets the
 * draft from `draftOf`, which opens one if needed, and files the change with `putChange`. Every
 * such edit of an open draft, and every discarded change, clears its review, so it has to be
 * reviewed as it now stands. Nothing here touches the bookings themselves.
 */
import { randomUUID } from "node:crypto";
import { type TripItemPlanning, tripItemPlanning } from "@shared/records/trip-item-planning";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import { accepts } from "@shared/util/shapes";
import { isDay } from "../records/values";
import { insist, insistFound } from "../refusal";
import { openDraft, plannedItems } from "./plan";
import { orderOf, type TripAction, textOf, textOrNull } from "./trip-action";

const isPlanning = accepts(tripItemPlanning);

/** The draft that is open, or a new one, with the reason and the time that the advisor gives it. */
function draftOf(action: TripAction): TripOrder {
  const { plan } = action;
  const open = openDraft(plan);
  const reason = textOf(action, "reason").trim();
  const workStart = textOrNull(action, "workStart");
  const workEnd = textOrNull(action, "workEnd");
  // Either end may be missing, and equal ends pass. The two are compared as text.
  insist(!workStart || !workEnd || workStart <= workEnd, "invalid_work_window");
  // Without a reason, the draft keeps its old reason and work window, even if new times were sent.
  if (open) {
    // A change takes back the review that was made of the draft as it stood.
    Object.assign(open, { status: "draft", review: null, ...(reason && { reason, workStart, workEnd }) });
    return open;
  }
  // With `plan.current` at 0 this is the initial order, number 0. At 2 it is a change, number 3,
  // based on version 2.
  const draft: TripOrder = {
    id: `order-${randomUUID().slice(0, 8)}`,
    reason,
    workStart,
    workEnd,
    kind: plan.current === 0 ? "initial" : "change",
    number: plan.current === 0 ? 0 : plan.current + 1,
    baseVersion: plan.current,
    status: "draft",
    changes: [],
    tasks: [],
    review: null,
  };
  // Checked before the push, so a refused draft leaves no trace in the plan.
  insist(draft.reason, "missing_reason");
  plan.orders.push(draft);
  return draft;
}

/** One change for each item: a later one takes the place of the earlier. */
function putChange({ changes }: TripOrder, change: PlanChange): void {
  // Replacing in place keeps the position of the change in the list.
  const at = changes.findIndex(({ id }) => id === change.id);
  if (at === -1) changes.push(change);
  else changes[at] = change;
}

const timingOf = (action: TripAction) => {
  const [date, time] = [textOrNull(action, "date"), textOrNull(action, "time")];
  // Both may be null, for an item not scheduled yet. "23:59" passes; "24:00" and "9:30" don't.
  insist((!date || isDay(date)) && (!time || /^([01]\d|2[0-3]):[0-5]\d$/.test(time)), "invalid_timing");
  return { date, time };
};

const plannedItem = (action: TripAction) => {
  const { workspace, plan, trip } = action;
  const itemId = textOf(action, "itemId");
  const items = plannedItems(workspace, plan, trip.id);
  return insistFound(items.find(({ id }) => id === itemId));
};

export function startDraft(action: TripAction): void {
  draftOf(action);
}

export function addItem(action: TripAction): void {
  const { values } = action;
  const details: TripItemPlanning = {
    name: textOf(action, "name").trim(),
    kind: textOf(action, "kind"),
    legId: textOrNull(action, "legId"),
    notes: textOf(action, "notes"),
    description: textOf(action, "description"),
    endDate: textOrNull(action, "endDate"),
    ...(values.library !== undefined && { library: values.library, checkedAt: Date.now() }),
  } as TripItemPlanning;
  insist(details.name && details.kind && isPlanning(details), "invalid_item");
  const draft = draftOf(action);
  const itemId = textOrNull(action, "itemId");
  // An item that a draft adds may be edited; one of the plan is changed by "propose".
  insist(
    !itemId || draft.changes.some(({ id, operation }) => id === itemId && operation === "add"),
    "unknown_item",
  );
  // A given `itemId` edits the earlier addition. A new id is provisional: approval binds it to the
  // id of the booking.
  putChange(draft, {
    id: itemId ?? `trip_item-${randomUUID().slice(0, 8)}`,
    title: details.name,
    operation: "add",
    before: null,
    after: timingOf(action),
    details,
  });
}

export function propose(action: TripAction): void {
  const { id, title, date, time } = plannedItem(action);
  const after = timingOf(action);
  // Moving an item needs both a date and a time. This comes before `draftOf`, so a refusal opens
  // no draft.
  insist(after.date && after.time, "invalid_timing");
  putChange(draftOf(action), { id, title, operation: "amend", before: { date, time }, after });
}

export function removeItem(action: TripAction): void {
  const { id, title, date, time } = plannedItem(action);
  // Shares the item's id with an earlier "amend", and so takes its place.
  putChange(draftOf(action), { id, title, operation: "remove", before: { date, time }, after: null });
}

/** The draft stays open, even when nothing is left in it. */
export function discardChange(action: TripAction): void {
  const order = insistFound(openDraft(action.plan));
  const itemId = textOf(action, "itemId");
  insist(
    order.changes.some(({ id }) => id === itemId),
    "unknown_item",
  );
  order.changes = order.changes.filter(({ id }) => id !== itemId);
  Object.assign(order, { status: "draft", review: null });
}

export function cancelDraft(action: TripAction): void {
  const order = orderOf(action);
  insist(order === openDraft(action.plan), "not_a_draft");
  // The order stays in `plan.orders`; only its status changes.
  order.status = "cancelled";
}
