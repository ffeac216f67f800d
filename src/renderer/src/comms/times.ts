import { localDate } from "@renderer/util/local-date";
import { localTime } from "@renderer/util/local-time";

/** The moment in the user's own time; nothing for what is no time. */
export function moment(value: string, language: string): string {
  return Number.isNaN(Date.parse(value)) ? "" : localTime(value, language);
}

/** The moment in the given time zone; whatever can't be read as one stays as it is. */
export function time(value: string, zone: string): string {
  if (!value) return "";
  try {
    const format = new Intl.DateTimeFormat(undefined, {
      dateStyle: "medium",
      timeStyle: "short",
      timeZone: zone,
    });
    return format.format(new Date(value));
  } catch {
    return value;
  }
}

/** For a list by date: the time of what is from today, the day of everything else. */
export function dayOrTime(value: string, language: string, today: string): string {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return "";
  const isToday = localDate(date) === today;
  return localTime(value, language, isToday ? { timeStyle: "short" } : { month: "short", day: "numeric" });
}
