import type { FieldTexts } from "@renderer/records/operations/use-basis";
import type { ZolReference } from "@shared/content/workspace-references";
import type { Translate } from "@shared/i18n/translate";
import type { EvidenceUpload } from "@shared/records/evidence-files";
import type {
  BookingTask,
  PlanChange,
  TripArrangement,
  TripOrder,
} from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import {
  confirmationTimingIssue,
  latestBookingTask,
  nextTripPlanVersion,
  plannedItems,
  unscheduledTripChanges,
  workingTripDraft,
} from "@shared/travel/trip-presentation";

/** What can be recorded of a trip's plan and of its bookings. */
export type TripActionName =
  | "propose"
  | "remove-item"
  | "discard-change"
  | "approve"
  | "cancel"
  | "delivery"
  | "reconcile"
  | "evidence"
  | "confirm"
  | "attach-evidence"
  | "accept";

/** A document that was filed with the trip. */
interface IntakeEvidence {
  name: string;
  excerpt: string;
  reference: ZolReference;
}

/** One action, with what it is about. */
export interface TripActionSubject {
  /** The trip as the user saw it. */
  initial: TripOperationState;
  action: TripActionName;
  order?: TripOrder;
  task?: BookingTask;
  change?: PlanChange;
  /** The item of the plan; without it, the change or the task tells. */
  itemId?: string;
  /** The note typed in the review before a detour from it. */
  approvalNote?: string;
  /** The note of an activity, typed before this action was chosen. */
  activityNote?: string;
  intakeEvidence?: IntakeEvidence;
}

/** How a supplier's answer is recorded: to a request, or without one. */
export const confirmationOf = ({ delivery }: BookingTask) => (delivery === "sent" ? "evidence" : "confirm");

/**
 * An action on a newer state of the trip. What is gone from there stays as it was, and the service refuses it. But a
 * confirmation goes on with the task that a later plan has given to the booking.
 */
export function subjectIn(initial: TripOperationState, subject: TripActionSubject): TripActionSubject {
  const { orders } = initial.data;
  const latest = <Item extends { id: string }>(items: Item[] = [], item?: Item) =>
    items.find(({ id }) => id === item?.id) ?? item;
  // Somebody else may have begun the draft, or approved it.
  const order = isProposal(subject.action) ? workingTripDraft(orders) : latest(orders, subject.order);
  const task = latest(order?.tasks, subject.task);
  const change = latest(order?.changes, subject.change);
  const successor =
    isConfirmation(subject.action) && task?.supersededBy && latestBookingTask(orders, task.itemId);
  if (successor) return { ...subject, initial, ...successor, action: confirmationOf(successor.task) };
  return { ...subject, initial, order, task, change };
}

export const MAX_NOTE_LENGTH = 2_000;

/** The fields of an action. The service wants all of them with every action. */
export interface TripActionValues {
  orderId: string;
  taskId: string;
  capacity: string;
  reviewDigest: string;
  bookingRevision: string;
  reason: string;
  workStart: string;
  workEnd: string;
  /** For what takes a change out of the draft, or alters it, the change's id. */
  itemId: string;
  date: string;
  time: string;
  cancelled: string;
  outcome: string;
  note: string;
  reference: string;
}

const timingOf = (timing?: Pick<TripArrangement, "date" | "time"> | null) => ({
  date: timing?.date ?? "",
  time: timing?.time ?? "",
});

/** `chosen` is the item that the user has taken in place of the one that the action was opened for. */
export function initialValues(subject: TripActionSubject, chosen?: string): TripActionValues {
  const { initial, order, task, change, approvalNote, activityNote, intakeEvidence } = subject;
  const planned = plannedItems(initial);
  const itemId = subject.itemId ?? change?.id ?? task?.itemId ?? planned[0]?.id ?? "";
  /** An item's date and time as the draft has them by now, or else the plan. */
  const timingAt = (itemId: string) =>
    order?.changes.find(({ id }) => id === itemId)?.after ?? planned.find(({ id }) => id === itemId);
  const booking = initial.observed.items.find(({ id }) => id === task?.itemId);
  return {
    orderId: order?.id ?? "",
    taskId: task?.id ?? "",
    capacity: "staff_on_behalf",
    reviewDigest: order?.approvalDigest ?? order?.review?.digest ?? "",
    bookingRevision: booking?.revision ?? "",
    reason: order?.reason ?? "",
    workStart: order?.workStart ?? "",
    workEnd: order?.workEnd ?? "",
    itemId: chosen ?? itemId,
    ...timingOf(chosen && chosen !== itemId ? timingAt(chosen) : (task?.expected ?? timingAt(itemId))),
    cancelled: "false",
    outcome: "sent",
    note: approvalNote ?? "",
    reference: activityNote ?? (intakeEvidence ? quoted(intakeEvidence) : ""),
  };
}

const quoted = ({ name, excerpt }: IntakeEvidence) => `${name}\n${excerpt}`.slice(0, MAX_NOTE_LENGTH);

/** Another item brings its own date and time. */
export function withItem(values: TripActionValues, item: TripArrangement): TripActionValues {
  return { ...values, itemId: item.id, ...timingOf(item) };
}

/** What the form of a proposed change says, by its labels. */
export function proposalTexts(
  action: TripActionName,
  values: TripActionValues,
  state: TripOperationState,
  t: Translate,
): FieldTexts {
  if (!isProposal(action)) return {};
  const { itemId, date, time, reason, workStart, workEnd } = values;
  const item = plannedItems(state).find(({ id }) => id === itemId);
  return {
    ...(item && { [t("tripOps.arrangement")]: item.title }),
    ...(action === "propose" && { [t("tripOps.newDate")]: date, [t("tripOps.newTime")]: time }),
    [t("tripOps.reason")]: reason,
    [t("tripOps.workStart")]: workStart,
    [t("tripOps.workEnd")]: workEnd,
  };
}

/** It goes into the working draft, with the reason that all of its changes share. */
export const isProposal = (action: TripActionName) => action === "propose" || action === "remove-item";

export const isConfirmation = (action: TripActionName) => action === "evidence" || action === "confirm";

/** A supplier who confirms that a booking is off has no date or time to confirm. */
export const confirmsRemoval = ({ action, task }: Pick<TripActionSubject, "action" | "task">) =>
  isConfirmation(action) && task?.operation === "remove";

export const takesFiles = (action: TripActionName) => isConfirmation(action) || action === "attach-evidence";

/** What is sent with the action. */
export function sentValues(
  subject: TripActionSubject,
  values: TripActionValues,
  files: EvidenceUpload[],
): Record<string, unknown> {
  const { action, intakeEvidence } = subject;
  return {
    ...values,
    ...(intakeEvidence && { attachmentIds: [intakeEvidence.reference.recordId] }),
    ...(takesFiles(action) && files.length > 0 && { attachments: files }),
    ...(confirmsRemoval(subject) && { cancelled: values.cancelled === "true" }),
  };
}

/** What the action changes of a draft: the one change it is about, otherwise all of them. */
export const changesOf = ({ order, change }: TripActionSubject): PlanChange[] =>
  change ? [change] : (order?.changes ?? []);

/** Whether something stands in the way that no empty field tells. */
export function isBlocked(
  subject: TripActionSubject,
  { date, time }: TripActionValues,
  files: EvidenceUpload[],
): boolean {
  const { action, order, task, intakeEvidence } = subject;
  if (action === "approve")
    return !order?.approvalDigest || order.changes.length === 0 || unscheduledTripChanges(order).length > 0;
  if (action === "attach-evidence") return files.length === 0 && !intakeEvidence;
  if (!isConfirmation(action) || confirmsRemoval(subject)) return false;
  return confirmationTimingIssue(task?.expected, { date, time }) !== undefined;
}

/** Why a draft can't be approved yet. */
export function approvalObstacles(order: TripOrder | undefined, t: Translate): string[] {
  const unscheduled = unscheduledTripChanges(order);
  const items = unscheduled.map(({ title }) => title).join(", ");
  return [
    ...(items ? [t("tripFlow.reviewSchedule", { items })] : []),
    ...(order?.approvalDigest ? [] : [t("tripOps.conflictHint")]),
  ];
}

interface ActionTexts {
  title: string;
  hint: string;
  /** The main button, where it isn't called like the dialog. */
  label?: string;
}

export function actionTexts(subject: TripActionSubject, t: Translate): ActionTexts {
  const { initial, action, order, task, change } = subject;
  switch (action) {
    case "propose":
      return { title: t("tripOps.propose"), hint: t("tripOps.proposeHint") };
    case "remove-item":
      return { title: t("tripOps.removeItem"), hint: t("tripOps.removeHint") };
    case "discard-change":
      return {
        title: t(change?.operation === "remove" ? "tripDraft.undoRemoval" : "tripDraft.removeChange"),
        hint: t(
          change?.operation === "add" ? "tripDraft.removeAdditionHint" : "tripDraft.removeAmendmentHint",
          { name: change?.title ?? "" },
        ),
      };
    case "approve": {
      const version = nextTripPlanVersion(initial);
      const client = initial.observed.client?.title ?? t("tripDraft.client");
      return {
        title: t("tripDraft.reviewVersion", { version }),
        hint: t("tripDraft.approvalHint", { version, client }),
        label: t("tripDraft.approveVersion", { version }),
      };
    }
    case "cancel":
      return {
        title: t("tripDraft.discardAll"),
        hint: t("tripDraft.discardHint", { count: order?.changes.length ?? 0 }),
      };
    case "delivery":
      return { title: t("tripOps.recordDelivery"), hint: t("tripOps.deliveryHint") };
    case "reconcile":
      return { title: t("tripOps.reconcile"), hint: t("tripOps.manualBoundary") };
    case "evidence":
    case "confirm":
      return {
        title: t(confirmsRemoval(subject) ? "tripOps.recordCancellation" : "tripOps.recordEvidence"),
        hint: t(action === "confirm" ? "tripOps.directConfirmationHint" : "tripOps.confirmationHint"),
      };
    case "attach-evidence":
      return {
        title: t("bookingHistory.addEvidence"),
        hint: t("bookingHistory.attachHint", { name: task?.title ?? "" }),
      };
    case "accept":
      return { title: t("tripOps.accept"), hint: t("tripOps.manualBoundary") };
  }
}
