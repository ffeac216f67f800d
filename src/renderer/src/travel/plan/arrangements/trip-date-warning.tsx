import type { TripOperationState } from "@shared/records/zol-operations";
import { outsideTripDates } from "@shared/travel/trip-presentation";
import { useTranslation } from "react-i18next";
import { WarningLine } from "./warning-line";

interface TripDateWarningProps {
  date?: string | null;
  dates: TripOperationState["tripDates"] | null;
}

/** Tells of a day that lies outside the trip. */
export function TripDateWarning({ date, dates }: TripDateWarningProps) {
  const { t } = useTranslation();
  if (!outsideTripDates(date, dates)) return null;
  const start = dates?.start || t("tripOps.notScheduled");
  const end = dates?.end || t("tripOps.notScheduled");
  return (
    <div role="status">
      <WarningLine>{t("tripOps.outsideTripDates", { date, start, end })}</WarningLine>
    </div>
  );
}
