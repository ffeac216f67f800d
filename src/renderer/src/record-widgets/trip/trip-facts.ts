import { filesOn } from "@shared/content/page-files";
import { shownTitle } from "@shared/content/readable-title";
import { notebookPages } from "@shared/content/record-owner";
import type { ContentItem, ContentPage, ContentSnapshot } from "@shared/content/types";
import type { RouteLeg, TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import {
  type BookingStatus,
  type BookingWorkState,
  bookingWorkState,
  byServiceTime,
  latestBookingTask,
  plannedItems,
} from "@shared/travel/trip-presentation";

// What the page of a trip tells. The record and the state may each be missing: they are read apart.

type Maybe<Value> = Value | null;

interface TripPagePlan {
  /** 0 while nothing was approved. */
  version: number;
  approved: boolean;
  items: TripArrangement[];
}

/** The plan in force, in the order in which things take place. */
export function tripPagePlan(state: TripOperationState): TripPagePlan {
  const { current, versions } = state.data;
  const version = versions.find(({ number }) => number === current);
  return {
    version: version?.number ?? 0,
    approved: version?.kind === "approved",
    items: plannedItems(state).toSorted(byServiceTime),
  };
}

/** The host passes the route on unchecked. */
export function tripRoute(state: Maybe<TripOperationState>): RouteLeg[] {
  const route = state?.observed.route;
  return Array.isArray(route) ? route : [];
}

export function tripPageTitle(
  state: Maybe<TripOperationState>,
  record: Maybe<ZolRecord>,
  page: Pick<ContentPage, "title">,
): string {
  const route = tripRoute(state).map(({ label }) => label);
  return (
    route.join(" → ") ||
    record?.references.destination_id?.title ||
    (record && shownTitle(record.title, record.reference.recordId)) ||
    page.title
  );
}

export const tripClient = (state: Maybe<TripOperationState>, record: Maybe<ZolRecord>): string | undefined =>
  record?.references.client_id?.title || state?.observed.client?.title;

export function tripDates(state: Maybe<TripOperationState>, record: Maybe<ZolRecord>) {
  const dayOf = (key: string) => {
    const value = record?.values[key];
    return typeof value === "string" ? value : null;
  };
  return {
    start: state?.tripDates?.start || dayOf("start_date"),
    end: state?.tripDates?.end || dayOf("end_date"),
  };
}

const PENDING = ["attention", "progress", "review"] satisfies BookingWorkState["group"][];

interface BookingProgress {
  total: number;
  done: number;
  /** The most urgent first. */
  pending: { item: TripArrangement; status: BookingStatus }[];
}

export function bookingProgress({ data, observed }: TripOperationState): BookingProgress {
  const rows = observed.items.map((item) => ({
    item,
    ...bookingWorkState(item, latestBookingTask(data.orders, item.id)?.task),
  }));
  const pending = PENDING.flatMap((group) => rows.filter((row) => row.group === group));
  return { total: rows.length, done: rows.length - pending.length, pending };
}

/** What is written and kept about a trip. Pages of other records under its page are not part of it. */
export function tripDocuments(
  { pages, items }: Pick<ContentSnapshot, "pages" | "items">,
  tripPageId: string,
): { documents: ContentPage[]; files: ContentItem[] } {
  const own = notebookPages(pages, tripPageId);
  const files = filesOn(items, new Set(own.map(({ id }) => id)));
  return { documents: own.filter(({ id }) => id !== tripPageId), files };
}
