import type { TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { nextTripPlanVersion, workingTripDraft } from "@shared/travel/trip-presentation";
import type { ActivityKind } from "./bookings/booking-activity-dialog";
import type { DraftDetour } from "./trip-action";
import type { TripActionName, TripActionSubject } from "./trip-action-rules";

/** What the user is recording. The dialog keeps the trip as it was then, whatever is read meanwhile. */
export interface OpenDialog extends Omit<TripActionSubject, "action"> {
  action: TripActionName | "activity" | "add-item";
  /** The day to add an item on. */
  date?: string | null;
  /** The kind of the activity that was being logged before this action was chosen. */
  activityKind?: ActivityKind;
  /** A detour from the review of the draft. */
  returningToReview?: boolean;
}

export type PlanNotice =
  | { about: "item-saved" | "change-removed" | "draft-discarded" | "confirmation-saved" }
  | { about: "plan-saved"; version: number };

export interface PlanFlow {
  dialog: OpenDialog | null;
  /** What came of the last dialog. */
  notice: PlanNotice | null;
  /** Said for longer, until something else is saved. */
  evidenceSaved: boolean;
}

export const IDLE: PlanFlow = { dialog: null, notice: null, evidenceSaved: false };

export const opened = (flow: PlanFlow, dialog: OpenDialog): PlanFlow => ({ ...flow, dialog, notice: null });

/** Once the user goes on to something else, what came of the last dialog is no news. */
export const movedOn = (flow: PlanFlow): PlanFlow => ({ ...flow, notice: null });

const reviewOf = (
  order: TripOrder | undefined,
  initial: TripOperationState,
  approvalNote?: string,
): OpenDialog => ({ action: "approve", order, initial, approvalNote });

/** Leaves the review to take something out of the draft. What it was opened on waits, with its note. */
export function detoured(flow: PlanFlow, { order, initial }: OpenDialog, detour: DraftDetour): PlanFlow {
  return opened(flow, { order, initial, ...detour, returningToReview: true });
}

/**
 * A dialog that closes after its save finds another one open, or none, and changes nothing. Without a save, the note of an
 * activity goes back to where it was begun, as it reads by now.
 */
export function closed(flow: PlanFlow, dialog: OpenDialog, activityNote?: string): PlanFlow {
  if (flow.dialog !== dialog) return flow;
  const { order, initial, approvalNote, activityKind, returningToReview } = dialog;
  if (activityKind && activityNote)
    return { ...flow, dialog: { ...dialog, action: "activity", activityNote } };
  return { ...flow, dialog: returningToReview ? reviewOf(order, initial, approvalNote) : null };
}

/** `state` is the trip after the save. */
export function saved(flow: PlanFlow, dialog: OpenDialog, state: TripOperationState): PlanFlow {
  const { action, initial, approvalNote, returningToReview } = dialog;
  const done: PlanFlow = { dialog: null, notice: null, evidenceSaved: action === "attach-evidence" };
  switch (action) {
    case "add-item":
      return { ...flow, dialog: null, notice: { about: "item-saved" } };
    case "approve":
      return { ...done, notice: { about: "plan-saved", version: nextTripPlanVersion(initial) } };
    case "evidence":
    case "confirm":
      return { ...done, notice: { about: "confirmation-saved" } };
    case "discard-change":
    case "cancel": {
      const order = workingTripDraft(state.data.orders.filter(({ id }) => id === dialog.order?.id));
      if (!order) return { ...done, notice: { about: "draft-discarded" } };
      const review = returningToReview ? reviewOf(order, state, approvalNote) : null;
      return { ...done, dialog: review, notice: { about: "change-removed" } };
    }
    default:
      return done;
  }
}
