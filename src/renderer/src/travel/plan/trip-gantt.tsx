import type { TripOrder, TripPlanVersion } from "@shared/records/trip-operation-state";

interface TripGanttProps {
  orders: TripOrder[];
  versions: TripPlanVersion[];
  /** Only the tasks of this booking. */
  bookingId?: string;
  onWork(itemId: string, orderId: string): void;
}

export function TripGantt(_: TripGanttProps) {
  return null;
}
