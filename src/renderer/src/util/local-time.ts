import { dateFormat } from "@shared/util/date-format";

/** The moment in the user's own time; what is no moment stays as it is. */
export function localTime(
  moment: string | number,
  language: string,
  options: Intl.DateTimeFormatOptions = { dateStyle: "medium", timeStyle: "short" },
): string {
  const date = new Date(moment);
  return Number.isNaN(date.getTime()) ? String(moment) : dateFormat(language, options).format(date);
}
