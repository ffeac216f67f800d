import { dateFormat } from "@shared/util/date-format";

/** The moment in the user's own time, or the text itself when it is none. */
export function localTime(
  text: string,
  language: string,
  options: Intl.DateTimeFormatOptions = { dateStyle: "medium", timeStyle: "short" },
): string {
  const moment = new Date(text);
  return Number.isNaN(moment.getTime()) ? text : dateFormat(language, options).format(moment);
}
