import type { ZolReference } from "@shared/content/workspace-references";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

interface TripWorkItemsProps {
  order: TripOrder;
  data?: TripOperationState;
  /** The order is the working draft, and the user may change it here. */
  canEditDraft?: boolean;
  disabled?: boolean;
  onDraftAction(name: "add-item" | "propose" | "discard-change", change: PlanChange): void;
  onRecord(reference: ZolReference): void;
  /** Only the work on this booking. */
  bookingId?: string;
  workspaceId: string;
  /** Its name on screen. */
  workspaceName: string;
}

export function TripWorkItems(_: TripWorkItemsProps) {
  return null;
}
