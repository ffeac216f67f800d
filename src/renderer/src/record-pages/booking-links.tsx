/*
 * Offers two links from a booking into the trip it belongs to, one to the itinerary and one to the
 * trip's bookings.
 */
import { LinkButton } from "@renderer/kit/button";
import type { ZolReference } from "@shared/content/workspace-references";
import { useTranslation } from "react-i18next";
import type { RecordPageProps } from "./record-subject";

/** Leads from a booking to its place in its trip. */
export function BookingLinks({ subject, open, trip }: RecordPageProps & { trip: ZolReference }) {
  const { t } = useTranslation();
  // The booking's own id, not the trip's: both links open the trip and pass this id as the third
  // argument.
  const { recordId } = subject.record.reference;
  return (
    <nav aria-label={t("bookingNavigation.related")} className="mb-6 flex flex-wrap gap-4">
      <LinkButton onClick={() => open(trip, "itinerary", recordId)}>
        {t("bookingNavigation.itinerary")}
      </LinkButton>
      <LinkButton onClick={() => open(trip, "bookings", recordId)}>
        {t("bookingNavigation.tripBookings")}
      </LinkButton>
    </nav>
  );
}
