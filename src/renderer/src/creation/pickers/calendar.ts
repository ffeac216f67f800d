// Days are texts like "2027-06-09", which compare as texts. Reckoned at noon in UTC, no time zone moves them.
import { isCalendarDay, isLikelyDay } from "@shared/util/calendar-day";

/** Two days; an empty text where one is not set. */
export interface DateRange {
  start: string;
  end: string;
}

export interface DateLimits {
  /** The earliest and the latest day that can be chosen. */
  min?: string;
  max?: string;
  requiredStart?: boolean;
}

const atNoon = (day: string) => new Date(`${day}T12:00:00Z`);
const dayOf = (date: Date) => date.toISOString().slice(0, 10);
const today = () => dayOf(new Date());

export const isWithin = (day: string, { min, max }: DateLimits) =>
  (!min || day >= min) && (!max || day <= max);

function nearestWithin(day: string, { min, max }: DateLimits): string {
  if (min && day < min) return min;
  return max && day > max ? max : day;
}

/** The day that the calendar opens on. */
export function seedDay({ start, end }: DateRange, limits: DateLimits): string {
  const known = [start, end, limits.min ?? ""].find(isCalendarDay);
  return nearestWithin(known ?? today(), limits);
}

export function isApplicable({ start, end }: DateRange, limits: DateLimits): boolean {
  const days = [start, end].filter(Boolean);
  return (
    (start !== "" || !limits.requiredStart) &&
    days.every((day) => isLikelyDay(day) && isWithin(day, limits)) &&
    (!start || !end || start <= end)
  );
}

/** Months are counted through the years, so that the next one is always one more. */
export function monthOf(day: string): number {
  const date = atNoon(day);
  return date.getUTCFullYear() * 12 + date.getUTCMonth();
}

export function daysOf(month: number): string[] {
  const days: string[] = [];
  const date = atNoon("2000-01-01");
  date.setUTCFullYear(Math.floor(month / 12), month % 12, 1);
  while (date.getUTCMonth() === month % 12) {
    days.push(dayOf(date));
    date.setUTCDate(date.getUTCDate() + 1);
  }
  return days;
}

/** The one day that Tab leads to: the given one, or while other months are shown, the first of those. */
export function reachableDay(day: string, months: number[], limits: DateLimits): string {
  const [first = day] = months.includes(monthOf(day)) ? [] : months.flatMap(daysOf);
  return nearestWithin(first, limits);
}

export const weekdayOf = (day: string) => atNoon(day).getUTCDay();

function addDays(day: string, count: number): string {
  const date = atNoon(day);
  date.setUTCDate(date.getUTCDate() + count);
  return dayOf(date);
}

/** The same day of another month, or the last one of a shorter month. */
function addMonths(day: string, count: number): string {
  const days = daysOf(monthOf(day) + count);
  return days[Math.min(Number(day.slice(8)), days.length) - 1] ?? day;
}

const MOVES: Record<string, (day: string) => string> = {
  ArrowLeft: (day) => addDays(day, -1),
  ArrowRight: (day) => addDays(day, 1),
  ArrowUp: (day) => addDays(day, -7),
  ArrowDown: (day) => addDays(day, 7),
  PageUp: (day) => addMonths(day, -1),
  PageDown: (day) => addMonths(day, 1),
};

/** Where a key leads from a day; nothing for a key that has another meaning. */
export function movedDay(key: string, day: string, limits: DateLimits): string | undefined {
  const target = MOVES[key]?.(day);
  return target && nearestWithin(target, limits);
}
