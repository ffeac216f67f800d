import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import { entrySeconds, type TimeEntry } from "@shared/travel/time-billing";
import { dayShift, travelText } from "@shared/travel/travel-values";
import { EARLIEST_DAY } from "@shared/util/calendar-day";
import { billingCurrency, isEditable } from "./time-entries";

/** What somebody did for a trip: one row of the week. */
export interface WeekWork {
  trip_id: string;
  activity: string;
  /** The key of the added row that it stands in. Hours typed there go along when that becomes other work. */
  row?: string;
}

/** A row that the user has added, and can still turn into another. */
export interface AddedWork extends WeekWork {
  key: string;
}

/** The hours as typed. */
export interface HoursEdit extends WeekWork {
  date: string;
  hours: string;
}

/** Typed hours as they are kept for a later visit. */
interface KeptHours extends HoursEdit {
  /** What the cell had saved when they were typed. */
  saved: string;
}

export type HoursEdits = ReadonlyMap<string, HoursEdit>;

export const workKey = ({ trip_id, activity }: WeekWork) => `${trip_id}|${activity}`;
export const cellKey = (work: WeekWork, date: string): string => `${workKey(work)}|${date}`;

const workOf = (hours: TimeEntry | HoursEdit): WeekWork => ({
  trip_id: travelText(hours, "trip_id"),
  activity: travelText(hours, "activity"),
});

/** From Monday to Sunday; none for what is no day. */
export function weekDays(day: string): string[] {
  const weekday = new Date(`${day}T12:00:00Z`).getUTCDay();
  if (Number.isNaN(weekday) || day < EARLIEST_DAY) return [];
  return Array.from({ length: 7 }, (_, index) => dayShift(day, index - ((weekday + 6) % 7)));
}

const ownEntries = ({ actor, records }: TravelOperations): TimeEntry[] =>
  (records.time_entry ?? []).filter((entry) => entry.actor === actor);

/** The user's entries of these days, by the cell that they stand in. */
export function weekCells(operations: TravelOperations, days: string[]): Map<string, TimeEntry[]> {
  const cells = new Map<string, TimeEntry[]>();
  for (const entry of ownEntries(operations)) {
    const date = travelText(entry, "date");
    if (!days.includes(date)) continue;
    const key = cellKey(workOf(entry), date);
    const cell = cells.get(key);
    if (cell) cell.push(entry);
    else cells.set(key, [entry]);
  }
  return cells;
}

/** Each work once, as it comes first. */
function distinct(works: WeekWork[]): WeekWork[] {
  const first = new Map<string, WeekWork>();
  for (const work of works) if (!first.has(workKey(work))) first.set(workKey(work), work);
  return [...first.values()];
}

/** What was worked on in these cells, then the rows that the user has added. */
export const weekWorks = (cells: Map<string, TimeEntry[]>, added: AddedWork[]): WeekWork[] =>
  distinct([
    ...[...cells.values()].flat().map(workOf),
    ...added.map(({ key, ...work }) => ({ ...work, row: key })),
  ]);

/** What these hours are for, as far as it has no row yet. */
export function otherWorks(hours: (TimeEntry | HoursEdit)[], known: WeekWork[]): WeekWork[] {
  const knownKeys = new Set(known.map(workKey));
  return distinct(hours.map(workOf)).filter((work) => !knownKeys.has(workKey(work)));
}

/** What the user worked on in the week before, as far as it has no row yet. */
export function lastWeeksWork(operations: TravelOperations, monday: string, known: WeekWork[]): WeekWork[] {
  const before = dayShift(monday, -7);
  const entries = ownEntries(operations).filter((entry) => {
    const date = travelText(entry, "date");
    return date >= before && date < monday;
  });
  return otherWorks(entries, known);
}

/** One number can't stand for several entries, or change one that is settled. */
const isLocked = (entries: TimeEntry[] = []): boolean => entries.length > 1 || !entries.every(isEditable);

export function hoursText(entries: TimeEntry[] = []): string {
  const seconds = entries.reduce((sum, entry) => sum + (entrySeconds(entry) ?? 0), 0);
  return seconds ? String(seconds / 3600) : "";
}

/** Hours as people read them. */
export const shownHours = (hours: string): string => hours && String(Number(Number(hours).toFixed(2)));

/** One kind of work on one day, as saved. */
export interface WeekCell extends WeekWork {
  key: string;
  date: string;
  hours: string;
  locked: boolean;
}

export const weekRow = (work: WeekWork, days: string[], cells: Map<string, TimeEntry[]>): WeekCell[] =>
  days.map((date) => {
    const key = cellKey(work, date);
    const entries = cells.get(key) ?? [];
    return { ...work, key, date, hours: hoursText(entries), locked: isLocked(entries) };
  });

/**
 * The typed hours that still await being saved at a later visit. What was saved in their cell since, be it they or others,
 * stands. An emptied cell is as saved again: it would hold up the whole week.
 */
export const unsavedHours = (typed: KeptHours[], cells: Map<string, TimeEntry[]>): KeptHours[] =>
  typed.filter((edit) => {
    const entries = cells.get(cellKey(edit, edit.date));
    return Number(edit.hours) > 0 && !isLocked(entries) && hoursText(entries) === edit.saved;
  });

/** A cell that was empty, and is again, has none. */
export const hasChange = ({ hours, saved }: KeptHours): boolean => Boolean(hours || saved);

const inSameCell = (one: HoursEdit, other: HoursEdit) =>
  cellKey(one, one.date) === cellKey(other, other.date);

/** With these hours in their cell. Typed anew, also after it was emptied, they stay with the row of the first ones. */
export function withHours(typed: KeptHours[], edit: KeptHours): KeptHours[] {
  const last = typed.find((each) => inSameCell(each, edit));
  return last ? typed.map((each) => (each === last ? { ...edit, row: last.row } : each)) : [...typed, edit];
}

/**
 * The typed hours, each with the work of the row that it was typed into. All go there at once, so that two rows can change
 * places, but for those that would cover others. What stood elsewhere in one of the rows `before` stays there, unless its
 * place is only now made free.
 */
export function movedHours(
  typed: KeptHours[],
  rows: AddedWork[],
  cells: Map<string, TimeEntry[]>,
  before: AddedWork[] = [],
): KeptHours[] {
  const changes = typed.filter(hasChange);
  const rowOf = (edit: KeptHours) => rows.find(({ key }) => key === edit.row);
  function isLeft(edit: KeptHours) {
    const row = rowOf(edit);
    if (!row || edit.saved) return true;
    return before.includes(row) && !changes.some((other) => inSameCell(other, { ...edit, ...row }));
  }
  const staying = new Set(changes.filter(isLeft));
  const placed = (edit: KeptHours): KeptHours => {
    const { trip_id, activity } = (!staying.has(edit) && rowOf(edit)) || edit;
    return { ...edit, trip_id, activity };
  };
  // The latest first: what was left behind earlier gives way to what stands in the row itself.
  const isBlocked = (edit: KeptHours, at: number) =>
    !staying.has(edit) &&
    (cells.has(cellKey(placed(edit), edit.date)) ||
      changes.some(
        (other, place) => (place > at || staying.has(other)) && inSameCell(placed(other), placed(edit)),
      ));
  for (let edit = changes.find(isBlocked); edit; edit = changes.find(isBlocked)) staying.add(edit);
  return changes.map(placed);
}

/**
 * The entries that the typed hours make or change. The `latest` cells can be newer than those that were typed into. New
 * ones are in the currency of their trip, or else in the given one.
 */
export function weekBatch(
  edits: HoursEdits,
  cells: Map<string, TimeEntry[]>,
  currency: string,
  latest = cells,
  trips: FlatRow[] = [],
) {
  return [...edits].flatMap(([key, { hours, trip_id, activity, date }]) => {
    const entries = cells.get(key);
    // Billed or split since the hours were typed.
    if (isLocked(entries)) return [];
    // Emptied here, and put elsewhere since.
    if (entries && !latest.has(key) && !Number(hours)) return [];
    const existing: Partial<FlatRow> = entries?.[0] ?? {};
    const saved = hoursText(entries);
    // What the cell says is rounded: typed again, it still means every second of the entry.
    const exact = hours === shownHours(saved) ? saved : hours;
    return {
      title: travelText(existing, "title") || activity,
      trip_id,
      activity,
      date,
      duration_seconds: Math.round(Number(exact) * 3600),
      classification: travelText(existing, "classification") || "needs_review",
      currency: travelText(existing, "currency") || billingCurrency(trips, trip_id) || currency,
      rate_minor: existing.rate_minor ?? null,
      internal_rate_minor: existing.internal_rate_minor ?? null,
      notes: travelText(existing, "notes"),
      ...(existing.id !== undefined && { id: existing.id }),
    };
  });
}

export type WeekBatch = ReturnType<typeof weekBatch>;

export const isBatchReady = (batch: WeekBatch): boolean =>
  batch.length > 0 && batch.every(({ trip_id, duration_seconds }) => trip_id && duration_seconds > 0);
