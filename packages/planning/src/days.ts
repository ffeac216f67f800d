// A day is a text, YYYY-MM-DD, so that comparing texts compares days.

const DAY = /^\d{4}-\d{2}-\d{2}$/;
/** Of a household that names none. */
export const HOUSEHOLD_TIME_ZONE = "America/New_York";

const dayOf = (date: Date) => date.toISOString().slice(0, 10);
const noon = (day: string) => new Date(`${day}T12:00:00Z`);

export function dateValid(value: unknown): value is string {
  if (typeof value !== "string" || !DAY.test(value)) return false;
  const midnight = new Date(`${value}T00:00:00Z`);
  // "2023-02-30" may be read as a day in March.
  return !Number.isNaN(midnight.getTime()) && dayOf(midnight) === value;
}

export function addDays(day: string, count: number): string {
  const date = noon(day);
  date.setUTCDate(date.getUTCDate() + count);
  return dayOf(date);
}

/** The Sunday on or before the day. */
export function weekStart(day: string): string {
  if (!dateValid(day)) throw new Error("invalid");
  return addDays(day, -noon(day).getUTCDay());
}

export function localToday(timeZone = HOUSEHOLD_TIME_ZONE, now = new Date()): string {
  const format = new Intl.DateTimeFormat("en-US", {
    timeZone,
    year: "numeric",
    month: "2-digit",
    day: "2-digit",
  });
  const parts = new Map(format.formatToParts(now).map(({ type, value }) => [type, value]));
  return `${parts.get("year")}-${parts.get("month")}-${parts.get("day")}`;
}
