import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { type BookingWorkState, bookingWorkState, latestBookingTask } from "@shared/travel/trip-presentation";
import { type BookingEvent, bookingEvents } from "./booking-events";

export interface OverviewRow {
  item: TripArrangement;
  supplier?: string | null;
  work: BookingWorkState;
  latest?: BookingEvent;
  /** The plan in force no longer has it; "cancelling" until the supplier has confirmed that. */
  removal?: "cancelling" | "removed";
}

/** Where each booking stands, in the order of the items. */
export function overviewRows(
  items: TripArrangement[],
  planned: TripArrangement[],
  { data: { orders }, observed }: TripOperationState,
): OverviewRow[] {
  return items.map((item) => {
    const actual = observed.items.find(({ id }) => id === item.id);
    const task = latestBookingTask(orders, item.id)?.task;
    const work = bookingWorkState(actual, task);
    const isCancelling = task?.operation === "remove" && work.group !== "done";
    return {
      item,
      supplier: actual?.supplier,
      work,
      latest: bookingEvents(orders, item.id).at(-1),
      removal: planned.some(({ id }) => id === item.id) ? undefined : isCancelling ? "cancelling" : "removed",
    };
  });
}
