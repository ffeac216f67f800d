import { tripDayText } from "./travel-values";

type Day = string | null | undefined;

interface DateSpanOptions {
  /** One day is written once. */
  collapse?: boolean;
}

/** The first and the last day, as far as they are known: "Jun 12, 2027 – Jun 24, 2027". */
export function dateSpanText(start: Day, end: Day, language: string, { collapse }: DateSpanOptions = {}) {
  const days = collapse && start === end ? [start] : [start, end];
  return days.flatMap((day) => (day ? tripDayText(day, language) : [])).join(" – ");
}
