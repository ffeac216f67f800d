import type { ZolReference } from "@shared/content/workspace-references";
import type {
  BookingTask,
  PlanChange,
  TripArrangement,
  TripOrder,
} from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { TaskAction } from "./booking-actions";
export interface TripArrangementsProps {
  workspaceId: string;
  /** The workspace's name on screen. */
  workspaceName: string;
  mode: "itinerary" | "bookings";
  /** In the order to show them in. */
  items: TripArrangement[];
  /** What the plan in force has; the others were taken out of it. */
  planned: TripArrangement[];
  /** None while it's being read. */
  data?: TripOperationState | null;
  /** An older version of the plan is shown, without what can be done or is known today. */
  historical?: boolean;
  /** The last read failed, so nothing can be started. */
  disabled?: boolean;
  onRecord(reference: ZolReference): void;
  /** Opens an item's booking, with the order that governs it, if one does. */
  onWork(itemId: string, orderId?: string): void;
  onAction(name: TaskAction | "attach-evidence", order: TripOrder, task: BookingTask): void;
  /** Whether the user may change the working draft from here. */
  canDraft?: boolean;
  onPlanChange(name: "propose" | "remove-item", itemId: string): void;
  /** Opens an item's journey beside the pressed button. */
  onExplore?(itemId: string, element: HTMLElement): void;
  /** The items that have a journey to explore. */
  journeyItemIds?: string[];
  /** The booking whose details are shown, or which has the focus. */
  currentBookingId?: string;
  onEditDraft?(order: TripOrder, change: PlanChange): void;
  /** Called with the day to add an item on, or null for no day yet. */
  onAddItem?(date: string | null): void;
  onDiscardDraft?(order: TripOrder, change: PlanChange): void;
}
