import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";

const WITH_WEEKDAY: Intl.DateTimeFormatOptions = {
  weekday: "short",
  month: "short",
  day: "numeric",
  year: "numeric",
};

/** Writes a day of the trip, or that it has none yet. */
export function useTripDay(format = WITH_WEEKDAY) {
  const { t, i18n } = useTranslation();
  return (date?: string | null) => (date ? dayText(date, i18n.language, format) : t("tripOps.notScheduled"));
}
