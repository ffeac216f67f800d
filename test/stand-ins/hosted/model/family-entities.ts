/*
 * Declares the records of a shared household and ties four of them to it through connect(). None
 * is marked writable, so none carries editing or creation.
 */
import { choice, connect, date, entity, type HasMany, integer, number, ref, text, yesNo } from "./entities";

/**
 * Spread in first, which puts household_id among the first four keys and so among the columns: a
 * grocery week shows household_id, name, starts_on and plan_status.
 */
const ofHousehold = { household_id: ref("household") };

const ENTITIES = [
  entity("household", { name: text, timezone: text }),
  entity("grocery_week", {
    ...ofHousehold,
    name: text,
    starts_on: date,
    plan_status: text,
    accepted_versions: integer,
    merchant: text,
    item_count: integer,
    people: integer,
    away_days: number,
    away_person_days: number,
    guest_meals: integer,
    skipped: yesNo,
    context_reason: text,
  }),
  entity("family_calendar_context", {
    ...ofHousehold,
    name: text,
    starts_on: date,
    ends_before: date,
    starts_at: text,
    ends_at: text,
    all_day: yesNo,
    calendar: text,
    stale: yesNo,
    source_url: text,
  }),
  entity("grocery_request", { ...ofHousehold, name: text, stale: yesNo }),
  entity("family_source_status", {
    ...ofHousehold,
    name: text,
    captured_at: text,
    calendar_last_success_at: text,
    reminders_last_success_at: text,
    failed: text,
    coverage: text,
  }),
  entity("personal_trip", {
    name: text,
    status: choice("idea", "planning", "booked", "traveling", "completed", "cancelled", "refunded"),
    destination: text,
    start_date: date,
    end_date: date,
  }),
  entity("person", { name: text }),
  entity("file", { name: text, mime: text }),
];

/**
 * Each needs the household_id field, because the relations below name it as the one that points
 * back. The personal trip, the person and the file have none and stay out.
 */
const LISTS = ["grocery_week", "family_calendar_context", "grocery_request", "family_source_status"];

/** A shared household. What belongs to it is listed under the names of the entities themselves. */
export const FAMILY_ENTITIES = connect(
  ENTITIES,
  LISTS.map((list): HasMany => ["household", list, list, "household_id"]),
);
