import type { ZolReference } from "@shared/content/workspace-references";
import type { BookingTask, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";

/** Reads one record; null when it can't be read. */
type ReadRecord = (reference: ZolReference) => Promise<ZolRecord | null>;

export interface FiledTrips {
  /** The trips that the document belongs to, the likeliest first. */
  trips: ZolRecord[];
  /** The booking that it was filed on, or empty. */
  bookingId: string;
}

/** Follows a document from the records that it was filed on to their trips. */
export async function findFiledTrips(
  { owner, links }: Pick<ZolDocument, "owner" | "links">,
  read: ReadRecord,
): Promise<FiledTrips> {
  const places = [owner, ...links].flatMap((place) => (place ? [place.reference] : []));
  const trips = new Map<string, ZolRecord>();
  for (const place of places) {
    const trip = await tripOf(place, read);
    if (trip && !trips.has(trip.reference.recordId)) trips.set(trip.reference.recordId, trip);
  }
  const booking = places.find(({ entity }) => entity === "trip_item");
  return { trips: [...trips.values()], bookingId: booking?.recordId ?? "" };
}

async function tripOf(place: ZolReference, read: ReadRecord): Promise<ZolRecord | null> {
  const record = await read(place);
  if (!record || record.reference.entity === "trip") return record;
  const trip = record.references.trip_id;
  return trip ? read(trip.reference) : null;
}

export interface OrderedTask {
  order: TripOrder;
  task: BookingTask;
}

/** The bookings that a confirmation can be recorded for, each with the first task that is about it. */
export function bookingTasks({ data }: Pick<TripOperationState, "data">): OrderedTask[] {
  const tasks = data.orders
    .filter(({ status }) => status === "approved" || status === "implemented")
    .flatMap((order) => order.tasks.map((task) => ({ order, task })))
    .filter(({ task }) => !task.supersededBy);
  return tasks.filter(
    ({ task }, at) => tasks.findIndex((earlier) => earlier.task.itemId === task.itemId) === at,
  );
}
