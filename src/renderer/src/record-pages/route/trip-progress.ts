import type { TripSetupState } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { bookingWorkState, latestBookingTask, plannedItems } from "@shared/travel/trip-presentation";

type Leg = TripSetupState["legs"][number];

/** How far the bookings have come: those of the plan, and whatever else was ever booked. */
export function bookingTally(state: TripOperationState): { done: number; attention: number; total: number } {
  const { data, observed } = state;
  const planned = plannedItems(state).map(({ id }) => id);
  const bookings = [...new Set([...planned, ...observed.items.map(({ id }) => id)])];
  const groups = bookings.map((id) => {
    const actual = observed.items.find((item) => item.id === id);
    return bookingWorkState(actual, latestBookingTask(data.orders, id)?.task).group;
  });
  const count = (wanted: (typeof groups)[number]) => groups.filter((group) => group === wanted).length;
  return { done: count("done"), attention: count("attention"), total: bookings.length };
}

/** The days of a leg as they are stored; null where the head of the page tells them. */
export function legDates(
  { values }: Leg,
  { legs }: Pick<TripSetupState, "legs">,
  trip: Pick<ZolRecord, "values">,
): string[] | null {
  const { start_date: start, end_date: end } = values;
  const { start_date: tripStart, end_date: tripEnd } = trip.values;
  const isWholeTrip =
    legs.length === 1 && tripStart && start === tripStart && (end || "") === (tripEnd || "");
  return isWholeTrip ? null : [start, end].filter(Boolean).map(String);
}

/** Where a leg leads. What it refers to is passed on unchecked. */
export const legPlace = ({ references, title }: Leg): string =>
  String(Object(references.destination_id).title || title);
