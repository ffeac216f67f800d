/*
 * Writes finished plans for two trips straight into the store, without running the actions that
 * would lead to them. Japan gets an approved first version with one order, whose tasks stand at
 * different stages; Naples gets only its observed items. Both start from the plan and items read
 * from the workspace, so the trip rows must be stored before.
 */
import type { BookingTask, PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import { ACCOUNT, type Workspace } from "../service";
import { observedItems, readPlan, storePlan } from "../trips/plan";
import { day } from "./days";

const at = (offset: number) => `${day(offset)}T09:00:00.000Z`;
const by = ACCOUNT.label;

/** The bookings of the trip to Japan: verified, asked for, and not begun. */
const PROGRESS: Record<string, Partial<BookingTask>> = {
  "item-ryokan": { delivery: "sent", accepted: true, acceptedAt: at(-9), acceptedBy: by },
  "item-train": { delivery: "sent", attempts: [{ at: at(-8), by, outcome: "sent", reference: "By e-mail" }] },
  "item-dinner": {},
};

function seedBookedTrip(workspace: Workspace): void {
  const plan = readPlan(workspace, "trip-japan");
  const items = observedItems(workspace, plan, "trip-japan");
  // The same object serves the order and version 1, so the two cannot disagree.
  const approval = {
    capacity: "staff_on_behalf" as const,
    by,
    clientName: "Rivera family",
    at: at(-12),
    reviewDigest: "0".repeat(64),
    revision: "1",
    note: "Agreed on the phone.",
  };
  const order: TripOrder = {
    id: "order-japan-1",
    reason: "First plan for the spring",
    workStart: day(-12),
    workEnd: day(14),
    kind: "initial",
    number: 1,
    baseVersion: 0,
    version: 1,
    status: "approved",
    approvalDigest: approval.reviewDigest,
    approval,
    review: null,
    changes: items.map(
      ({ id, title, date, time, planning }): PlanChange => ({
        id,
        title,
        operation: "add",
        before: null,
        after: { date, time },
        details: planning!,
      }),
    ),
    tasks: items.map(({ id, title, date, time, revision }): BookingTask => {
      // Undefined for the train and the dinner, which therefore get no evidence and no
      // observedRevision; only the ryokan has both.
      const isVerified = PROGRESS[id]?.accepted;
      const evidence = {
        source: "request_follow_up" as const,
        attachments: [],
        date,
        time,
        reference: "No. 4711",
        by,
        at: at(-10),
      };
      // PROGRESS is spread last and replaces the defaults: the train's delivery turns from
      // "pending" to "sent", while the dinner's empty entry changes nothing. The id "item-train"
      // gives the task "task-train".
      return {
        id: id.replace("item", "task"),
        itemId: id,
        title,
        operation: "add",
        expected: { date, time },
        delivery: "pending",
        accepted: false,
        evidence: isVerified ? evidence : null,
        ...(isVerified && { observedRevision: revision }),
        ...PROGRESS[id],
      } as BookingTask;
    }),
  };
  // Version 0 is empty, which is why each change in the order is an "add" with nothing before it.
  // It is dated 20 days back, ahead of the approval 12 days back.
  storePlan(workspace, "trip-japan", {
    ...plan,
    current: 1,
    versions: [
      { number: 0, kind: "observed", createdAt: at(-20), items: [] },
      { number: 1, kind: "approved", createdAt: at(-12), items, approval },
    ],
    orders: [order],
    route: ["leg-kyoto", "leg-tokyo"],
  });
}

/**
 * Naples has no order and no approved version, as its trip is still being planned.
 */
export function seedPlans(workspace: Workspace): void {
  seedBookedTrip(workspace);
  const plan = readPlan(workspace, "trip-naples");
  const items = observedItems(workspace, plan, "trip-naples");
  const observed = { number: 0, kind: "observed" as const, createdAt: at(-5), items };
  storePlan(workspace, "trip-naples", { ...plan, versions: [observed], route: ["leg-naples"] });
}
