import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { RefObject } from "react";

export interface TripItemWizardProps {
  workspaceId: string;
  model: ZolModel;
  initial: TripOperationState;
  /** The working draft. */
  order?: TripOrder;
  /** The addition that is edited. */
  change?: PlanChange;
  /** The day to begin with. */
  date?: string | null;
  close(): void;
  onSaved?(): void;
  returnFocusRef?: RefObject<HTMLElement | null>;
}

/** Adds an item to the working draft in three steps, or edits one that the draft adds. */
export function TripItemWizard(_props: TripItemWizardProps) {
  return null;
}
