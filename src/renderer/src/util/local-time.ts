import { isCalendarDay } from "@shared/util/calendar-day";
import { dateFormat } from "@shared/util/date-format";
import { dayText } from "@shared/util/day-text";

/** The moment in the user's own time. A mere day is the same everywhere, and what is neither stays as it is. */
export function localTime(
  moment: string | number,
  language: string,
  options: Intl.DateTimeFormatOptions = { dateStyle: "medium", timeStyle: "short" },
): string {
  if (isCalendarDay(String(moment)))
    return dayText(String(moment), language, { ...options, timeStyle: undefined });
  const date = new Date(moment);
  return Number.isNaN(date.getTime()) ? String(moment) : dateFormat(language, options).format(date);
}
