import type { BookingTask } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

interface ConfirmationTimingProps {
  task: BookingTask;
  dates: TripOperationState["tripDates"];
  /** Each text is empty until it's entered. */
  value: { date: string; time: string };
  onChange(key: "date" | "time", text: string): void;
}

export function ConfirmationTiming(_: ConfirmationTimingProps) {
  return null;
}
