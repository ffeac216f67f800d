/*
 * Turns the rows of a route form into trip_leg records and keeps their order for the trip.
 * editRoute checks the request, has writeRoute write the rows, and uses the returned map from row
 * key to record id to relink whatever hung on legs that were left out. The order itself isn't in
 * the records but in plan.route, which is changed in place and must still be stored by the caller.
 */
import type { RouteLegRow } from "@shared/records/trip-creation";
import {
  addRow,
  changeRow,
  deleteRow,
  findRow,
  membersOf,
  newRecordId,
  type Row,
  type Values,
} from "../records/records";
import { isDay } from "../records/values";
import { insist, insistCurrent } from "../refusal";
import type { Workspace } from "../service";
import { isOperationRow, type TripAction, textOf } from "./trip-action";
import { legsOf, setupRevision } from "./trip-state";

const isLeg = (row: unknown): row is RouteLegRow => isOperationRow(row) && "destinationId" in row;

/** The values of one leg, within the dates of its trip. */
function legValues(
  workspace: Workspace,
  trip: Row,
  { destinationId, start, end, notes }: RouteLegRow,
): Values {
  insist(findRow(workspace, "place", destinationId), "unknown_destination");
  // Missing dates drop out, so each given day is compared with the nearest given one before it. In
  // a trip from 2030-05-01 to 2030-05-10, a leg that starts on 05-08 without an end passes, and
  // one that starts on 05-12 fails against the trip's end. Equal days pass. Comparing them as
  // texts works because the year comes first.
  const days = [trip.values.start_date, start, end, trip.values.end_date].filter(Boolean).map(String);
  insist(days.every(isDay) && days.every((day, at) => at === 0 || days[at - 1]! <= day), "invalid_leg_dates");
  return {
    trip_id: trip.id,
    destination_id: destinationId,
    start_date: start || null,
    end_date: end || null,
    notes,
  };
}

/** Writes the legs as they follow each other, and says which record each row became. */
export function writeRoute(workspace: Workspace, trip: Row, rows: RouteLegRow[]): Map<string, string> {
  // The map below has one entry for each key, so a repeated key would lose a leg from the route.
  insist(new Set(rows.map(({ key }) => key)).size === rows.length, "duplicate_leg");
  return new Map(
    rows.map((row) => {
      const values = legValues(workspace, trip, row);
      const existing = findRow(workspace, "trip_leg", row.key);
      // The values carry this trip's id, so without this check a key from another trip would pull
      // that trip's leg over here.
      insist(!existing || existing.values.trip_id === trip.id, "foreign_leg");
      const leg = existing
        ? changeRow(workspace, existing, values)
        : addRow(workspace, "trip_leg", values, newRecordId("trip_leg"));
      return [row.key, leg.id];
    }),
  );
}

/** Replaces the route. What was linked to a leg that is gone moves to where the user said, or the leg must stay. */
export function editRoute(action: TripAction): void {
  const { workspace, trip, plan, values } = action;
  // Must come before the first write, because the revision is computed from the stored legs and
  // fees.
  insistCurrent(values.setupRevision === setupRevision(workspace, plan, trip.id));
  const { mode, rows } = values;
  insist(mode === "route" && Array.isArray(rows) && rows.length > 0 && rows.every(isLeg), "invalid_route");
  const before = legsOf(workspace, plan, trip.id);
  const written = writeRoute(workspace, trip, rows);

  // A stored leg has its own id as the key of its row, so an id that isn't among the keys was left
  // out of the request.
  for (const leg of before.filter(({ id }) => !written.has(id))) {
    // Object() makes an empty object of missing resolutions, so the lookup gives undefined instead
    // of throwing.
    const choice = Object(values.resolutions)[leg.id] || undefined;
    // Null means linked to no leg, undefined that no usable choice was made. A choice is a row
    // key, so it can also name a leg that this request has just created.
    const target = choice === "all" ? null : written.get(choice);
    const links = ["trip_item", "participant_leg"].flatMap((entity) =>
      membersOf(workspace, entity, "trip_leg_id", leg.id),
    );
    insist(links.length === 0 || target !== undefined, "linked_leg");
    for (const link of links) changeRow(workspace, link, { trip_leg_id: target ?? null });
    deleteRow(workspace, leg);
  }
  plan.route = [...written.values()];
  const rate = textOf(action, "defaultRate");
  // A stored rate of 0 or null compares as empty. An empty text clears the rate.
  if (rate !== String(trip.values.hourly_rate || "")) {
    changeRow(workspace, trip, { hourly_rate: rate ? Number(rate) : null });
  }
}
