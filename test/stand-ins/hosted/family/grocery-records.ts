/*
 * Copies the grocery state into rows, in one direction: nothing is read back from the rows into
 * the plan. Weeks are matched with their rows and changed in place, while rows from the sources
 * are thrown away and written again. New rows of both sorts carry the id of the first household
 * row, or null when there is none.
 */
import {
  addDays,
  type GrocerySources,
  type GroceryState,
  type GroceryWeek,
  needsReview,
} from "@morlex/planning";
import { addRow, changeRow, deleteRow, rowsOf, type Values } from "../records/records";
import type { Workspace } from "../service";

// The household's records tell what stands in its grocery plan, for screens that only look at it.

const householdId = (workspace: Workspace) => rowsOf(workspace, "household")[0]?.id ?? null;

/**
 * A week without an accepted version is an outline whatever its draft holds; needsReview is asked
 * once there is one.
 */
function planStatus(state: GroceryState, week: GroceryWeek): string {
  if (week.versions.length === 0) return "outline";
  return needsReview(state, week) ? "needs_review" : "accepted";
}

function weekValues(state: GroceryState, week: GroceryWeek): Values {
  const { start, merchant, draft, versions } = week;
  return {
    name: `Week of ${start}`,
    starts_on: start,
    plan_status: planStatus(state, week),
    accepted_versions: versions.length,
    merchant,
    item_count: draft.items.length,
    people: draft.context.people,
    away_days: draft.context.awayDays,
    away_person_days: draft.context.awayPersonDays ?? 0,
    guest_meals: draft.context.guestMeals,
    skipped: draft.context.skip,
    context_reason: draft.context.reason,
  };
}

export function recordWeeks(workspace: Workspace, state: GroceryState): void {
  const household_id = householdId(workspace);
  // The start day ties a week to its row, so a second run finds the rows of the first instead of
  // adding them again.
  const rows = new Map(rowsOf(workspace, "grocery_week").map((row) => [row.values.starts_on, row]));
  for (const week of state.weeks) {
    const row = rows.get(week.start);
    // The values are compared one by one with !==, so they have to stay plain: a nested object
    // would count as changed each time. A row that already says the same is left alone.
    const values = weekValues(state, week);
    if (!row) addRow(workspace, "grocery_week", { household_id, ...values }, `week-${week.start}`);
    else if (Object.keys(values).some((key) => values[key] !== row.values[key]))
      changeRow(workspace, row, values);
  }
}

/**
 * A bare day such as 2026-01-04 has 10 characters; a moment with a time is longer.
 */
const isDay = (moment: string) => moment.length === 10;

/**
 * The event is over before the day in ends_before. A bare end day is taken as that day already,
 * while an end at 2026-01-04T18:00 gives 2026-01-05.
 */
function eventValues({ title, start, end, calendar }: GrocerySources["calendar"][number]): Values {
  return {
    name: title,
    starts_on: start.slice(0, 10),
    ends_before: isDay(end) ? end : addDays(end.slice(0, 10), 1),
    starts_at: isDay(start) ? null : start,
    ends_at: isDay(end) ? null : end,
    all_day: isDay(start),
    calendar,
    source_url: null,
  };
}

/** Takes the place of what was collected before. */
export function recordSources(workspace: Workspace, sources: GrocerySources): void {
  const household_id = householdId(workspace);
  // Entries of a source that is named in failed are still recorded, but marked stale.
  const { capturedAt = null, lastSuccess, failed = [], coverage, calendar, reminders } = sources;
  const collected: Record<string, Values[]> = {
    family_calendar_context: calendar.map((event) => ({
      ...eventValues(event),
      stale: failed.includes("calendar"),
    })),
    grocery_request: reminders.map(({ name }) => ({ name, stale: failed.includes("reminders") })),
    family_source_status: [
      {
        name: "Sources",
        captured_at: capturedAt,
        calendar_last_success_at: lastSuccess?.calendar ?? null,
        reminders_last_success_at: lastSuccess?.reminders ?? null,
        failed: failed.join(", "),
        coverage: coverage.join(" "),
      },
    ],
  };
  for (const [entity, records] of Object.entries(collected)) {
    // The old rows have to go first, or this loop would delete the new ones too. An empty list
    // leaves the entity without rows.
    for (const row of rowsOf(workspace, entity)) deleteRow(workspace, row);
    for (const values of records) addRow(workspace, entity, { household_id, ...values });
  }
}
