import { tripDayText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";

const DAY: Intl.DateTimeFormatOptions = { weekday: "short", month: "short", day: "numeric", year: "numeric" };

/** Writes a day of the trip with its weekday. */
export function useTripDay() {
  const { t, i18n } = useTranslation();
  return (date?: string | null) => (date ? tripDayText(date, i18n.language, DAY) : t("tripOps.notScheduled"));
}
