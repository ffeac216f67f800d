import type { ZolReference } from "@shared/content/workspace-references";
import type { BookingTask, PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { RefObject } from "react";
import type { TripActionName } from "./trip-action-rules";

/** A document that was filed with the trip. */
export interface IntakeEvidence {
  name: string;
  excerpt: string;
  reference: ZolReference;
}

/** The way from a review to what takes something out of the draft. */
export interface DraftDetour {
  name: "discard-change" | "cancel";
  change?: PlanChange;
  /** What the review was opened on, and the note typed in it so far. */
  snapshot: TripOperationState;
  approvalNote: string;
}

export interface TripActionProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip as the user saw it. */
  initial: TripOperationState;
  action: TripActionName;
  order?: TripOrder;
  task?: BookingTask;
  change?: PlanChange;
  /** The plan item or, where it is about a change, that change's id. */
  itemId?: string;
  approvalNote?: string;
  returningToReview?: boolean;
  /** Typed before this action was chosen. */
  activityNote?: string;
  intakeEvidence?: IntakeEvidence;
  close(): void;
  onSaved?(state: TripOperationState): void;
  onDraftAction?(detour: DraftDetour): void;
  returnFocusRef?: RefObject<HTMLElement | null>;
}

/** Records one step of a trip's plan, or of the follow-up of a booking. */
export function TripAction(_props: TripActionProps) {
  return null;
}
