import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

interface BookingOverviewProps {
  items: TripArrangement[];
  /** What the plan in force has; the others were taken out of it. */
  planned: TripArrangement[];
  /** None while it's being read. */
  data?: TripOperationState;
  onOpen(itemId: string): void;
}

export function BookingOverview(_: BookingOverviewProps) {
  return null;
}
