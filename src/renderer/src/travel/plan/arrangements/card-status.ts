import type { BadgeProps } from "@renderer/kit/badge";
import type { TextKey } from "@shared/i18n/translate";
import type { BookingStatus } from "@shared/travel/trip-presentation";

/** Where a booking stands, said in short on its card. */
export const CARD_STATUS: Record<BookingStatus, { label: TextKey; badge?: BadgeProps["variant"] }> = {
  verified: { label: "tripOps.accepted", badge: "good" },
  confirmed: { label: "tripOps.confirmed", badge: "good" },
  cancelled: { label: "tripOps.cancellationConfirmed" },
  awaiting: { label: "tripOps.pendingSupplier" },
  notRequested: { label: "tripOps.requestNotSent" },
  failed: { label: "tripOps.failed", badge: "warn" },
  uncertain: { label: "tripOps.uncertain", badge: "warn" },
  recheck: { label: "tripOps.recheckEvidence", badge: "warn" },
  observed: { label: "tripOps.observed" },
};
