/*
 * Decides how a trip's items are shown and passes its whole props object on as `view`. Itinerary
 * mode comes first, even if a booking is in focus; otherwise a `currentBookingId` leads to that
 * booking alone, and without one all bookings are listed.
 */
import { Notice } from "@renderer/kit/notice";
import { Waiting } from "@renderer/kit/waiting";
import { useTranslation } from "react-i18next";
import { BookingOverview } from "../bookings/booking-overview";
import { BookingDetail } from "./booking-detail";
import { PlanItinerary } from "./plan-itinerary";
import type { TripArrangementsProps } from "./trip-arrangements-props";

/** The items of a trip, as its itinerary or as its bookings. */
export function TripArrangements(view: TripArrangementsProps) {
  const { mode, items, planned, data, currentBookingId, onWork } = view;
  if (mode === "itinerary") return <PlanItinerary view={view} />;
  if (currentBookingId) return <FocusedBooking id={currentBookingId} view={view} />;
  // Only the item's id is passed on, so `onWork` gets no order from here.
  return <BookingOverview items={items} planned={planned} data={data} onOpen={(itemId) => onWork(itemId)} />;
}

function FocusedBooking({ id, view }: { id: string; view: TripArrangementsProps }) {
  const { t } = useTranslation();
  const { items, data } = view;
  // This comes before the search, so that a booking isn't reported as not found while the data is
  // still being read.
  if (!data) return <Waiting>{t("workspaceHub.loading")}</Waiting>;
  const item = items.find((each) => each.id === id);
  if (!item) return <Notice variant="warn">{t("bookingOverview.notFound")}</Notice>;
  return (
    <div data-booking-focus>
      <BookingDetail item={item} state={data} view={view} />
    </div>
  );
}
