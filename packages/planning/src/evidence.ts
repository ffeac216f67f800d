/*
 * Selects from the household's state what bears on one grocery week, and tells whether an accepted
 * plan is out of date. The selectors compare days as texts around the week's Sunday.
 * `relevantSource` gathers their results, and `needsReview` compares them with those stored in the
 * last accepted version.
 */
import { same } from "./changes";
import { compareTexts } from "./collation";
import { addDays } from "./days";
import type {
  GroceryState,
  GroceryWeek,
  ItemFeedback,
  RelevantSource,
  StockObservation,
} from "./grocery-state";
import type { GrocerySources } from "./sources";

export function calendarFor(state: GroceryState, week: GroceryWeek): GrocerySources["calendar"] {
  const nextWeek = addDays(week.start, 7);
  // Any overlap counts, so an appointment that began the week before is included if it ends after
  // the Sunday's text.
  return state.sources.calendar.filter(({ start, end }) => start < nextWeek && end > week.start);
}

/** Older observations say nothing about what is left. */
export function recentStock(state: GroceryState, week: GroceryWeek): StockObservation[] {
  const from = addDays(week.start, -7);
  const until = addDays(week.start, 6);
  // Fourteen days count, from the previous Sunday to this week's Saturday; an observation without
  // a day is dropped.
  return state.stock.filter(({ observedAt }) => {
    const day = observedAt?.slice(0, 10);
    return day && day >= from && day <= until;
  });
}

/** The last remark on each item from earlier weeks, as far as it still holds. */
export function applicableFeedback(state: GroceryState, week: GroceryWeek): ItemFeedback[] {
  const latest = new Map<string, ItemFeedback>();
  // A later entry replaces an earlier one for the same item, so the list's order decides, not the
  // week.
  for (const entry of state.feedback ?? []) {
    if (entry.kind && entry.week < week.start) latest.set(entry.itemId, entry);
  }
  const previousWeek = addDays(week.start, -7);
  return [...latest.values()]
    .filter(({ kind, week: said }) => kind === "repeat" || kind === "avoid" || said === previousWeek)
    .sort((a, b) => compareTexts(a.itemId, b.itemId));
}

/**
 * `feedback` is left out when there is none, because `same` would tell an empty list from an
 * absent field.
 */
export function relevantSource(state: GroceryState, week: GroceryWeek): RelevantSource {
  const feedback = applicableFeedback(state, week);
  return {
    calendar: calendarFor(state, week),
    stock: recentStock(state, week),
    reminders: state.sources.reminders,
    orders: state.sources.orders.filter(({ status }) => status === "pending_delivery"),
    ...(feedback.length > 0 && { feedback }),
  };
}

/** Whether the plan, or what it rests on, has changed since it was last accepted. */
export function needsReview(state: GroceryState, week: GroceryWeek): boolean {
  const accepted = week.versions.at(-1);
  if (!accepted) return false;
  return !same(accepted.draft, week.draft) || !same(accepted.source, relevantSource(state, week));
}
