/** An earlier one was meant otherwise: browsers read "12/30/26" as a day of the year 26. */
export const EARLIEST_DAY = "1900-01-01";

/** Written as "2026-02-28", and in the calendar. */
export function isCalendarDay(text: string): boolean {
  const time = /^\d{4}-\d\d-\d\d$/.test(text) ? Date.parse(text) : Number.NaN;
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(text);
}

/** A day as somebody can mean it. */
export const isLikelyDay = (text: string): boolean => isCalendarDay(text) && text >= EARLIEST_DAY;

/** Written as "09:30", and on the clock. */
export const isClockTime = (text: string): boolean => /^([01]\d|2[0-3]):[0-5]\d$/.test(text);
