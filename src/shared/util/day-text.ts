import { dateFormat } from "./date-format";

/** A day as people write it ("Mar 28, 2027"), the same in every time zone. What is no day stays as it is. */
export function dayText(
  date: string,
  language: string,
  options: Intl.DateTimeFormatOptions = { dateStyle: "medium" },
): string {
  const noon = new Date(`${date}T12:00:00Z`);
  if (Number.isNaN(noon.getTime())) return date;
  return dateFormat(language, { ...options, timeZone: "UTC" }).format(noon);
}

/** The days that stand inside a text, such as the stored title of a trip, as people write them. */
export const withDayTexts = (text: string, language: string): string =>
  text.replace(/\b\d{4}-\d{2}-\d{2}\b/g, (date) => dayText(date, language));

type Day = string | null | undefined;

interface DaySpanOptions {
  /** One day is written once. */
  collapse?: boolean;
}

/** The first and the last day, as far as they are known: "Jun 12, 2027 – Jun 24, 2027". */
export function daySpanText(start: Day, end: Day, language: string, { collapse }: DaySpanOptions = {}) {
  const days = collapse && start === end ? [start] : [start, end];
  return days.flatMap((day) => (day ? dayText(day, language) : [])).join(" – ");
}
