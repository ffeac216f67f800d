import type { TripOperationState } from "@shared/records/zol-operations";
import { outsideTripDates } from "@shared/travel/trip-presentation";
import { useTranslation } from "react-i18next";
import { WarningLine } from "./warning-line";

interface TripDateWarningProps {
  date?: string | null;
  /** The day on which a stay ends. It stays as it was when the arrival is moved. */
  departure?: string | null;
  dates: TripOperationState["tripDates"] | null;
}

/** Tells of a day that lies outside the trip, or after the end of the stay that begins on it. */
export function TripDateWarning({ date, departure, dates }: TripDateWarningProps) {
  const { t } = useTranslation();
  const isOutside = outsideTripDates(date, dates);
  const isLate = Boolean(date && departure && date > departure);
  if (!isOutside && !isLate) return null;
  const start = dates?.start || t("tripOps.notScheduled");
  const end = dates?.end || t("tripOps.notScheduled");
  return (
    <div role="status">
      {isOutside && <WarningLine>{t("tripOps.outsideTripDates", { date, start, end })}</WarningLine>}
      {isLate && <WarningLine>{t("tripOps.afterDeparture", { date, departure })}</WarningLine>}
    </div>
  );
}
