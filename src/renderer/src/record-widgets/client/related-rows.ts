/*
 * Turns a client and a trip group into the query behind the list of trips, and a trip's record
 * into the text of its dates. Both cope with missing fields: the query then goes unsorted, and the
 * day counts as unknown.
 */
import { own } from "@renderer/records/display-value";
import type { ZolReference } from "@shared/content/workspace-references";
import type { RecordQuery } from "@shared/records/record-query";
import { type TripGroup, tripStatusFilter } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel, ZolQuery } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { isCalendarDay } from "@shared/util/calendar-day";
import { daySpanText } from "@shared/util/day-text";

/**
 * The place in the list is no part of the query; RelatedRows gives the page size to useQueryPages
 * separately.
 */
type PagedQuery = Omit<RecordQuery, "offset" | "limit">;

/** The client's trips of one group, the earliest first; null when no trip can be in it. */
export function tripsQuery(
  { modelDigest }: ZolModel,
  { id }: ZolQuery,
  trip: ZolEntity,
  client: ZolReference,
  group: TripGroup,
): PagedQuery | null {
  // An empty list means that no status falls into the group, so there is nothing to ask. A missing
  // list leaves the filter out altogether, and a filled one becomes the status filter.
  const status = tripStatusFilter(trip, group);
  if (status?.length === 0) return null;
  return {
    queryId: id,
    context: client,
    modelDigest,
    ...(status && { filters: { status } }),
    ...(own(trip.fields, "start_date") && { sort: { field: "start_date", direction: "asc" } }),
  };
}

/** When the trip is, as far as that is known. */
export function tripDatesText({ values }: ZolRecord, language: string): string {
  // Keeps the order of start and end, and turns anything but a calendar day into null. A valid
  // start with the number 5 as its end gives the start and null.
  const [start, end] = ["start_date", "end_date"].map((key) => {
    const value = own(values, key);
    return typeof value === "string" && isCalendarDay(value) ? value : null;
  });
  return daySpanText(start, end, language);
}
