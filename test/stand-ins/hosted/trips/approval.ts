/*
 * Takes the open draft of a trip's plan through review and approval, changing the order and the
 * plan in place. Both steps pass `insistReviewed`, which ties them to the draft exactly as the
 * advisor saw it. Approval then writes bookings for the added items, gives each change a task and
 * appends a plan version. Its checks come before the first write.
 */
import { randomUUID } from "node:crypto";
import type {
  BookingTask,
  PlanChange,
  TripArrangement,
  TripOrder,
} from "@shared/records/trip-operation-state";
import { addRow, findRow, type Row, titleOf } from "../records/records";
import { insist, insistCurrent } from "../refusal";
import { ACCOUNT } from "../service";
import { approvalDigest, arrangementOf, openDraft, plannedItems } from "./plan";
import { orderOf, type TripAction, textOf } from "./trip-action";

/**
 * Demands that the order is the open draft, has at least one change, and still gives the digest
 * that was sent. The digest is computed anew, so one taken from an earlier state of the draft is
 * refused.
 */
function insistReviewed(action: TripAction): TripOrder {
  const { workspace, plan, trip } = action;
  const order = orderOf(action);
  insist(order === openDraft(plan) && order.changes.length > 0, "not_a_draft");
  insistCurrent(textOf(action, "reviewDigest") === approvalDigest(workspace, plan, trip.id, order));
  return order;
}

export function reviewDraft(action: TripAction): void {
  const order = insistReviewed(action);
  order.status = "reviewed";
  order.review = { digest: textOf(action, "reviewDigest"), by: ACCOUNT.label, at: new Date().toISOString() };
}

/** A new arrangement becomes a booking of its own. */
function addBooking(
  { workspace, trip, plan }: TripAction,
  { after, details }: Extract<PlanChange, { operation: "add" }>,
): Row {
  // The booking row takes the name, kind and leg; the other details go into `plan.planning` under
  // the new booking's id.
  const { name, kind, legId, supplier, ...rest } = details;
  const booking = addRow(workspace, "trip_item", {
    trip_id: trip.id,
    trip_leg_id: legId ?? null,
    name,
    kind,
    status: "planned",
    service_date: after.date,
    time: after.time,
    supplier_id: null,
    confirmed_cost: null,
    currency: "EUR",
  });
  plan.planning[booking.id] = { name, kind, ...rest, ...(supplier && { supplier }) };
  return booking;
}

const taskFor = ({ title, operation, after }: PlanChange, itemId: string): BookingTask => {
  const task = {
    id: `task-${randomUUID().slice(0, 8)}`,
    itemId,
    title,
    delivery: "pending",
    accepted: false,
    evidence: null,
  } as const;
  // A removal has no timing to expect. For the others `after` is set, because `approve` refuses
  // changes without a date and time first.
  return operation === "remove"
    ? { ...task, operation, expected: null }
    : { ...task, operation, expected: after! };
};

/** The draft becomes the next version of the plan, and every change of it a task at its supplier. */
export function approve(action: TripAction): void {
  const { workspace, plan, trip } = action;
  const order = insistReviewed(action);
  insist(
    order.changes.every(({ operation, after }) => operation === "remove" || (after?.date && after.time)),
    "unscheduled_changes",
  );
  // Read before `addBooking` adds rows, so that new bookings enter the version through `added`
  // alone.
  const before = plannedItems(workspace, plan, trip.id);
  const at = new Date().toISOString();
  const version = plan.current + 1;

  const changes = new Map(order.changes.map((change) => [change.id, change]));
  // Of items A, B and C, with A moved to 10:00 and B removed, this keeps A at 10:00 and C as it
  // was.
  const kept = before.flatMap((item): TripArrangement[] => {
    const change = changes.get(item.id);
    if (!change) return [item];
    return change.after ? [{ ...item, ...change.after }] : [];
  });
  // Maps the provisional id of an added item to its booking's id. Other changes carry the item's
  // own id already, hence the fallback when the tasks are made.
  const bindings: Record<string, string> = {};
  const added = order.changes.flatMap((change) => {
    if (change.operation !== "add") return [];
    const booking = addBooking(action, change);
    bindings[change.id] = booking.id;
    return [arrangementOf(workspace, plan, booking)];
  });

  // Must run before this order gets its tasks, or they would be superseded by their own order.
  for (const task of plan.orders.flatMap(({ tasks }) => tasks)) {
    if (changes.has(task.itemId) && !task.supersededBy) {
      task.supersededBy = { version, orderId: order.id };
    }
  }
  const client = findRow(workspace, "client", trip.values.client_id);
  const approval = {
    capacity: "staff_on_behalf" as const,
    by: ACCOUNT.label,
    clientName: client ? titleOf(workspace, client) : "",
    at,
    reviewDigest: textOf(action, "reviewDigest"),
    revision: String(plan.revision),
    note: textOf(action, "note"),
  };
  Object.assign(order, {
    status: "approved",
    version,
    number: version,
    approvalDigest: approval.reviewDigest,
    approval,
    bindings,
    tasks: order.changes.map((change) => taskFor(change, bindings[change.id] ?? change.id)),
  } satisfies Partial<TripOrder>);
  plan.versions.push({
    number: version,
    kind: "approved",
    createdAt: at,
    items: [...kept, ...added],
    approval,
  });
  // With `current` at 2, the order and the new version both carry 3, by which later reads match
  // them.
  plan.current = version;
}
