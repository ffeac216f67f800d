import type { BookingTask, TripArrangement } from "@shared/records/trip-operation-state";

interface BookingProgressProps {
  task: BookingTask;
  /** The booking as its record reads now. */
  actual?: TripArrangement;
}

export function BookingProgress(_: BookingProgressProps) {
  return null;
}
