/*
 * Finds the places that running trips lead to, one page of trips per call. The trips are read
 * first, then their legs if the model links legs to trips and places; both feed one collector,
 * which merges by place and lists the trips under each. All queries carry the digest of the model
 * read at the start, and a reply with another digest ends the call as "model-changed".
 */
import { zolIdentity } from "@shared/content/workspace-references";
import type { CurrentDestinations } from "@shared/records/destinations";
import type { RecordQuery } from "@shared/records/record-query";
import { belongsToModel, collectionEntity, tripStatusFilter } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import type { ZolReadService } from "../client/zol-read-service";
import { ensure } from "../zol-read-error";
import type { PageScope } from "./page-scope";

const PAGE_SIZE = 100;
/**
 * With pages of 100 this allows ten leg queries per call.
 */
const MAX_LEGS = 1_000;
const ENDED = ["completed", "cancelled"];

type Query = (
  queryId: string,
  query: Pick<RecordQuery, "filters" | "offset">,
) => ReturnType<RecordReads["query"]>;
type RecordReads = Pick<ZolReadService, "model" | "query">;

/** Of one page of trips, which begins at the offset. */
export async function readCurrentDestinations(
  client: RecordReads,
  { during }: PageScope,
  workspaceId: string,
  offset: number,
): Promise<CurrentDestinations> {
  const model = await during(client.model(workspaceId));
  const { modelDigest } = model;
  const tripEntity = collectionEntity(model, "trip");
  ensure(tripEntity !== undefined, "unsupported");
  const statuses = tripStatusFilter(tripEntity, "active");
  // An empty list means that no status counts as active, so nothing is queried. Without any list
  // the query goes out unfiltered.
  if (statuses?.length === 0) return { destinations: [], partialLegs: false, nextOffset: null };

  const query: Query = async (queryId, rest) => {
    // A fixed order by id lets offsets continue from one page to the next.
    const sort = { field: "id", direction: "asc" } as const;
    const reply = await during(
      client.query(workspaceId, { queryId, modelDigest, limit: PAGE_SIZE, sort, ...rest }),
    );
    ensure(reply.modelDigest === modelDigest, "model-changed");
    return reply;
  };

  const { rows, total } = await query("trip:all", {
    offset,
    ...(statuses && { filters: { status: statuses } }),
  });
  // Filtered here as well, since an unfiltered query also brings ended trips, and archived ones
  // may be among the rows.
  const trips = rows.filter(({ archived, values }) => !archived && !ENDED.includes(String(values.status)));
  const { destinations, add } = collectDestinations(model);
  for (const trip of trips) add(trip, trip);
  // Without trips no leg query is made, as its list of trip ids would be empty.
  const partialLegs = trips.length > 0 && hasLegs(model) && (await addLegs(query, trips, add));

  // Counts the rows read, not the trips kept. At offset 100 with 100 rows of 250, the next offset
  // is 200; there the last 50 rows reach 250 and the answer is null. An empty page also gives
  // null, so a caller can't be sent to the same offset again.
  const next = offset + rows.length;
  return {
    destinations: [...destinations.values()],
    partialLegs,
    nextOffset: rows.length > 0 && next < total ? next : null,
  };
}

function collectDestinations(model: ZolModel) {
  const destinations = new Map<string, CurrentDestinations["destinations"][number]>();

  /** Takes the places that a trip names, or one of its legs. */
  function add({ references }: ZolRecord, { reference: trip, title }: ZolRecord): void {
    for (const place of Object.values(references)) {
      if (place.reference.entity !== "place" || !belongsToModel(model, place.reference)) continue;
      const identity = zolIdentity(place.reference);
      // The first mention of a place supplies its entry; later ones only add trips.
      const destination = destinations.get(identity) ?? { ...place, trips: [] };
      destinations.set(identity, destination);
      // A trip is listed once per place, even if the trip and several of its legs name it.
      if (destination.trips.every(({ reference }) => reference.recordId !== trip.recordId))
        destination.trips.push({ reference: trip, title });
    }
  }

  return { destinations, add };
}

const refersTo = ({ fields }: ZolEntity, field: string, entity: string) =>
  fields[field]?.type === "ref" && fields[field].entity === entity;

function hasLegs(model: ZolModel): boolean {
  const leg = collectionEntity(model, "trip_leg");
  return leg !== undefined && refersTo(leg, "trip_id", "trip") && refersTo(leg, "destination_id", "place");
}

/** Answers whether there are more legs than were read. */
async function addLegs(
  query: Query,
  trips: ZolRecord[],
  add: (leg: ZolRecord, trip: ZolRecord) => void,
): Promise<boolean> {
  const byId = new Map(trips.map((trip) => [trip.reference.recordId, trip]));
  const filters = { trip_id: [...byId.keys()] };
  let read = 0;
  // With 250 legs, the third query brings `read` to 250 and the answer is false. With 1,200 the
  // loop stops after 1,000 and the answer is true, as it is when a page comes back empty before
  // the total is reached.
  for (let offset = 0; offset < MAX_LEGS; offset += PAGE_SIZE) {
    const { rows, total } = await query("trip_leg:all", { offset, filters });
    for (const leg of rows) {
      // Legs that are skipped still count in `read`, because `total` counts them too.
      const trip = byId.get(String(leg.values.trip_id));
      if (trip && !leg.archived) add(leg, trip);
    }
    read += rows.length;
    if (read >= total) return false;
    if (rows.length === 0) break;
  }
  return true;
}
