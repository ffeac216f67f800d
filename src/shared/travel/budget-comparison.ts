import type { FlatRow, MoneyObligation, TravelOperations } from "@shared/records/travel-operations";
import { travelNumber } from "./travel-values";
import { isMeantToHappen } from "./trip-presentation";

/** A line of a trip's budget beside the charges agreed for it, in the budget's currency. */
export function compareBudget(
  budget: FlatRow,
  records: TravelOperations["records"],
  obligations: MoneyObligation[],
) {
  const bookings = (records.trip_item ?? []).filter(
    ({ kind, trip_leg_id }) => kind === budget.category && (!budget.leg_id || trip_leg_id === budget.leg_id),
  );
  const bookingIds = new Set<unknown>(bookings.map(({ id }) => id));
  const charges = obligations.filter(
    ({ currency, category, booking_id }) =>
      currency === budget.currency &&
      (budget.category === "agency_fee" ? category === "agency_fee" : bookingIds.has(booking_id)),
  );
  const agreed = charges.reduce((sum, { total_minor }) => sum + total_minor, 0);
  const paid = charges.reduce((sum, { paid_minor }) => sum + paid_minor, 0);
  const tracked = new Set(obligations.map(({ booking_id }) => booking_id));
  return {
    agreed,
    paid,
    variance: (travelNumber(budget, "amount_minor") ?? 0) - agreed,
    remaining: agreed - paid,
    /** Bookings that still stand, but that no charge was made for in any currency. */
    untracked: bookings.filter(({ id, status }) => isMeantToHappen(status) && !tracked.has(id)).length,
  };
}
