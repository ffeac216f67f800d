import { sha256 } from "@main/util/digest";
import { findRow, revisionOf, titleOf } from "./records/records";
import { insist, insistFound } from "./refusal";
import type { Workspace } from "./service";
import { readPlan } from "./trips/plan";

/** The illustrated scenes of one item. Trips and items have the same ids here as among the records. */
export function readJourney(workspace: Workspace, tripId: unknown, itemId: unknown) {
  const trip = insistFound(findRow(workspace, "trip", tripId));
  const item = insistFound(findRow(workspace, "trip_item", itemId));
  insist(item.values.trip_id === trip.id, "another_trip");
  const route = {
    key: "route",
    value: titleOf(workspace, trip),
    evidence: "trip-recorded",
    sourceKind: "trip-sheet",
    source: "Trip sheet",
  };
  const vehicle = {
    key: "vehicleCategory",
    value: "Train",
    evidence: "illustrative",
    sourceKind: "illustration",
    source: "Picture",
  };
  return {
    format: "journey-manifest/1",
    assetRevision: "journey-assets/1",
    audience: "advisor",
    tripId: trip.id,
    itemId: item.id,
    itineraryRevision: sha256(`${trip.id}/${readPlan(workspace, trip.id).current}`),
    factRevision: revisionOf(item),
    title: titleOf(workspace, item),
    scenes: [
      {
        kind: "route",
        id: "route",
        title: "The way",
        assetId: "route-map",
        fallback: "A map",
        facts: [route],
      },
      {
        kind: "vehicle",
        id: "vehicle",
        title: "On board",
        assetId: "train",
        fallback: "A train",
        facts: [vehicle],
      },
    ],
  };
}
