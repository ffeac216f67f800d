import type { ZolReference } from "@shared/content/workspace-references";
import type { BookingTask, TripOrder } from "@shared/records/trip-operation-state";

interface BookingHistoryProps {
  order: TripOrder;
  task: BookingTask;
  /** All of the trip; without them, only the task's own order counts. */
  orders?: TripOrder[];
  disabled?: boolean;
  onAction(name: "attach-evidence", order: TripOrder, task: BookingTask): void;
  onRecord(reference: ZolReference): void;
}

export function BookingHistory(_: BookingHistoryProps) {
  return null;
}
