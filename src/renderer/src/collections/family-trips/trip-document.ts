/*
 * Builds, checks and changes trip plans as plain values. The changing functions leave the trip
 * they are given as it was and return a new one, so they can serve as the change that an editor's
 * `edit` applies to its newest document. The schema lets kept drafts back in with looser rules
 * than saving has, and `dateFault` then tells what is wrong with the dates.
 */
import type { TextKey } from "@shared/i18n/translate";
import {
  ATTENDANCES,
  type FamilyTripDocument,
  hasValidDates,
  TRIP_STATUSES,
} from "@shared/records/family-travel";
import type { FamilyTravelPeople } from "@shared/records/family-trip-replies";
import { EARLIEST_DAY } from "@shared/util/calendar-day";
import { canonicalChange } from "@shared/util/canonical";
import * as z from "zod/mini";

export type Traveler = FamilyTripDocument["travelers"][number];
type PlanItem = FamilyTripDocument["days"][number]["items"][number];

export const blankTrip = (title: string): FamilyTripDocument => ({
  title,
  status: "idea",
  destination: null,
  startDate: null,
  endDate: null,
  travelers: [],
  days: [],
});

/**
 * A date passes here as any string or null, so a kept draft isn't lost over a bad one.
 */
const text = z.nullable(z.string());

/** Half typed, a plan may be none that could be saved. */
export const typedTrip = z.looseObject({
  title: z.string(),
  status: z.enum(TRIP_STATUSES),
  destination: text,
  startDate: text,
  endDate: text,
  travelers: z.array(
    z.looseObject({
      personId: z.string(),
      role: z.enum(["traveler", "organizer", "guest"]),
      attendance: z.enum(ATTENDANCES),
    }),
  ),
  days: z.array(
    z.looseObject({
      day: z.number(),
      items: z.array(z.looseObject({ id: z.string(), title: z.string() })),
    }),
  ),
});

/**
 * Edits yield new objects, so identity would call a plan edited even after a letter was typed and
 * deleted again.
 */
export const isSamePlan = (one: FamilyTripDocument, other: FamilyTripDocument) =>
  canonicalChange(one) === canonicalChange(other);

/** What keeps its dates from being saved. */
export function dateFault(trip: FamilyTripDocument): TextKey | undefined {
  if (!hasValidDates(trip)) return "familyTravel.datesInOrder";
  // Days are compared as text. A missing start stands in as `EARLIEST_DAY` itself, which isn't
  // below the limit and so gives no fault.
  return (trip.startDate ?? EARLIEST_DAY) < EARLIEST_DAY ? "common.earliestYear" : undefined;
}

/** Somebody new comes along, though nobody has asked them yet. */
export function withTraveler(trip: FamilyTripDocument, personId: string): FamilyTripDocument {
  // Doesn't look for the person among the travelers. Callers must, since changes and removals find
  // a traveler by `personId` alone and would hit both entries.
  return {
    ...trip,
    travelers: [...trip.travelers, { personId, role: "traveler", attendance: "tentative" }],
  };
}

/** The people who could still come along. */
export const notTraveling = (
  { travelers }: FamilyTripDocument,
  roster: FamilyTravelPeople["rows"],
): FamilyTravelPeople["rows"] =>
  roster.filter(({ id, archived }) => !archived && !travelers.some(({ personId }) => personId === id));

export function withDay(trip: FamilyTripDocument): FamilyTripDocument {
  // Counts on from the highest number, not from how many days there are: days 1 and 3 give 4, and
  // no days give 1.
  const last = Math.max(0, ...trip.days.map(({ day }) => day));
  return { ...trip, days: [...trip.days, { day: last + 1, items: [] }] };
}

function changeItems(
  trip: FamilyTripDocument,
  day: number,
  change: (items: PlanItem[]) => PlanItem[],
): FamilyTripDocument {
  // Only the matching day is copied. A number that no day has leaves the plan's content as it was.
  const days = trip.days.map((each) => (each.day === day ? { ...each, items: change(each.items) } : each));
  return { ...trip, days };
}

export function withItem(trip: FamilyTripDocument, day: number, title: string): FamilyTripDocument {
  const id = `item_${crypto.randomUUID().replaceAll("-", "")}`;
  return changeItems(trip, day, (items) => [...items, { id, title }]);
}

export function renameItem(trip: FamilyTripDocument, day: number, id: string, title: string) {
  // An emptied title stays as an item here, so the field doesn't vanish while somebody retypes it.
  return changeItems(trip, day, (items) => items.map((item) => (item.id === id ? { ...item, title } : item)));
}

/** An item that was emptied is none. */
export const withoutBlankItems = (trip: FamilyTripDocument): FamilyTripDocument => ({
  ...trip,
  days: trip.days.map((day) => ({ ...day, items: day.items.filter(({ title }) => title.trim() !== "") })),
});

export function withoutItem(trip: FamilyTripDocument, day: number, id: string) {
  return changeItems(trip, day, (items) => items.filter((item) => item.id !== id));
}
