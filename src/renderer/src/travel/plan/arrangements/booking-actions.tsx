import type { BookingTask, TripArrangement, TripOrder } from "@shared/records/trip-operation-state";

export type TaskAction = "activity" | "reconcile" | "evidence" | "accept";

interface BookingActionsProps {
  order: TripOrder;
  task: BookingTask;
  /** The booking as its record reads now. */
  actual?: TripArrangement;
  disabled?: boolean;
  onAction(name: TaskAction, order: TripOrder, task: BookingTask): void;
}

export function BookingActions(_: BookingActionsProps) {
  return null;
}
