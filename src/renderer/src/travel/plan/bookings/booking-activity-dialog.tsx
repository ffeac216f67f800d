import type { BookingTask, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

interface BookingActivityDialogProps {
  workspaceId: string;
  /** What the dialog was opened on, and writes against. */
  initial: TripOperationState;
  order: TripOrder;
  task: BookingTask;
  close(): void;
  /** Records the booking's progress instead, starting from the typed note. */
  onAction(name: "delivery" | "evidence" | "confirm", note: string): void;
}

export function BookingActivityDialog(_: BookingActivityDialogProps) {
  return null;
}
