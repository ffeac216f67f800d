import type { Values } from "../records/records";
import { day } from "./days";

const household_id = "household-example";

/** The Sunday of this week. */
const sunday = () => day(-new Date().getUTCDay());

export const familyRecords = (): [entity: string, id: string, values: Values][] => [
  ["household", household_id, { name: "The Examples", timezone: "Europe/Lisbon" }],
  ["person", "person-ada", { name: "Ada Example" }],
  ["person", "person-ben", { name: "Ben Example" }],
  [
    "grocery_week",
    "week-now",
    {
      household_id,
      name: `Week of ${sunday()}`,
      starts_on: sunday(),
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
  [
    "family_calendar_context",
    "event-recital",
    {
      household_id,
      name: "Piano recital",
      starts_on: day(1),
      ends_before: day(2),
      starts_at: `${day(1)}T17:00:00Z`,
      ends_at: `${day(1)}T18:30:00Z`,
      all_day: false,
      calendar: "Family",
      stale: false,
      source_url: null,
    },
  ],
  ["grocery_request", "request-honey", { household_id, name: "Honey", stale: false }],
  [
    "family_source_status",
    "status-sources",
    {
      household_id,
      name: "Sources",
      captured_at: `${day(-1)}T06:00:00Z`,
      calendar_last_success_at: `${day(-1)}T06:00:00Z`,
      reminders_last_success_at: `${day(-1)}T06:00:00Z`,
      failed: "",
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
