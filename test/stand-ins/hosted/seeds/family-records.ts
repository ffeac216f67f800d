/*
 * Supplies the sample records of a family as tuples of entity, id and values, for a caller to
 * store. Calendar events are written down by weekday and moved into the current week by
 * calendarRecord; the other dates are offsets from today. Everything is worked out on each call,
 * so the samples stay close to the present.
 */
import { addDays, localToday, weekStart } from "@morlex/planning";
import type { Values } from "../records/records";
import { day } from "./days";

/**
 * Both the id of the household record and the value by which others point to it, so the two can't
 * drift apart.
 */
const household_id = "household-example";

/** A day of this week, counted from its Sunday. */
const weekday = (offset: number) => addDays(weekStart(localToday()), offset);

interface Event {
  id: string;
  name: string;
  calendar: string;
  /** The weekday, and how many days it takes. */
  on: number;
  /**
   * One when left out.
   */
  days?: number;
  /** The hours in UTC; without them it takes all day. */
  from?: string;
  /**
   * May be missing where only the start is known, as with the plumber; ends_at is then null.
   */
  until?: string;
  stale?: boolean;
}

/**
 * Between them they cover timed, open-ended, all-day, several-day and stale events.
 */
const EVENTS: Event[] = [
  { id: "recital", name: "Piano recital", calendar: "Kids", on: 1, from: "17:00", until: "18:30" },
  { id: "museum", name: "Class trip to the museum", calendar: "Kids", on: 4 },
  {
    id: "sitter",
    name: "Nora collects the children",
    calendar: "Staff",
    on: 2,
    from: "13:30",
    until: "18:00",
  },
  {
    id: "grandma",
    name: "Grandma stays for the weekend",
    calendar: "Grandparents",
    on: 5,
    days: 3,
    stale: true,
  },
  { id: "birthday", name: "Ben’s birthday", calendar: "Birthdays", on: 6 },
  { id: "plumber", name: "The plumber comes", calendar: "House", on: 3, from: "08:00" },
];

/**
 * ends_before is the first day after the event. Grandma comes on day 5, Friday, for 3 days, so it
 * is day 8, the Monday after.
 */
function calendarRecord({ id, name, calendar, on, days = 1, from, until, stale = false }: Event) {
  // Puts the hour on the starting day, for the end as well, so a timed event has to end on the day
  // it starts.
  const at = (time?: string) => (time ? `${weekday(on)}T${time}:00Z` : null);
  const values: Values = {
    household_id,
    name,
    starts_on: weekday(on),
    ends_before: weekday(on + days),
    starts_at: at(from),
    ends_at: at(until),
    all_day: !from,
    calendar,
    stale,
    source_url: `https://calendar.google.com/calendar/event?eid=${id}`,
  };
  return ["family_calendar_context", `event-${id}`, values] as const;
}

export const familyRecords = (): (readonly [entity: string, id: string, values: Values])[] => [
  ["household", household_id, { name: "The Examples", timezone: "Europe/Lisbon" }],
  ["person", "person-ada", { name: "Ada Example" }],
  ["person", "person-ben", { name: "Ben Example" }],
  [
    "grocery_week",
    "week-now",
    {
      household_id,
      name: `Week of ${weekday(0)}`,
      starts_on: weekday(0),
      plan_status: "outline",
      accepted_versions: 0,
      merchant: "Corner Market",
      item_count: 0,
      people: 4,
      away_days: 0,
      away_person_days: 0,
      guest_meals: 0,
      skipped: false,
      context_reason: "",
    },
  ],
  ...EVENTS.map(calendarRecord),
  ["grocery_request", "request-honey", { household_id, name: "Honey", stale: false }],
  ["grocery_request", "request-candles", { household_id, name: "Birthday candles", stale: true }],
  [
    "family_source_status",
    "status-sources",
    {
      household_id,
      name: "Sources",
      captured_at: `${day(-1)} 07:00`,
      calendar_last_success_at: `${day(-1)} 07:00`,
      reminders_last_success_at: `${day(-3)} 07:00`,
      failed: "reminders",
      coverage: "Calendar and reminders of the last year.",
    },
  ],
  [
    "personal_trip",
    "trip-lake",
    {
      name: "A week at the lake",
      status: "planning",
      destination: "Lake Mondsee",
      start_date: day(60),
      end_date: day(67),
    },
  ],
];
