/*
 * Builds the manifest of illustrated scenes for one item of a trip. The trip and the item are
 * looked up and checked against each other first; then a route scene made for this trip is put
 * before scenes that are fixed for the whole module. Facts are made by four small helpers, one for
 * each grade of evidence, so that a value can't be paired with the wrong kind of source.
 */
import { sha256 } from "@main/util/digest";
import type { JourneyFact, JourneyScene } from "@shared/records/journey";
import { findRow, revisionOf, titleOf } from "./records/records";
import { insist, insistFound } from "./refusal";
import type { Workspace } from "./service";
import { readPlan } from "./trips/plan";

type Key = JourneyFact["key"];

const recorded = (key: Key, value: string): JourneyFact => ({
  key,
  value,
  evidence: "trip-recorded",
  sourceKind: "trip-sheet",
  source: "Trip sheet",
});
const verified = (key: Key, value: string): JourneyFact => ({
  key,
  value,
  evidence: "booking-verified",
  sourceKind: "booking-confirmation",
  source: "Confirmation 4711",
});
const published = (key: Key, value: string): JourneyFact => ({
  key,
  value,
  evidence: "published-reference",
  sourceKind: "official-reference",
  source: "The airline's seat map",
});
const illustrative = (key: Key, value: string): JourneyFact => ({
  key,
  value,
  evidence: "illustrative",
  sourceKind: "illustration",
  source: "Picture",
});

/**
 * The kind is also the id, so a manifest can hold one scene of each kind; a second one would have
 * the same id.
 */
const scene = (
  kind: JourneyScene["kind"],
  title: string,
  assetId: string,
  fallback: string,
  facts: JourneyFact[],
): JourneyScene => ({ kind, id: kind, title, assetId, fallback, facts });

const CAR = scene("vehicle", "The car", "generic-xl", "A large car takes everybody.", [
  illustrative("vehicleCategory", "Six seats"),
]);

/**
 * The cabin has two facts with the key seat, so a reader can't treat the key as unique within a
 * scene.
 */
const FLIGHT = [
  scene("terminal", "At the airport", "jfk-t4-map", "The way to the gate.", [verified("gate", "B18A")]),
  scene("aircraft", "The aircraft", "a350-generic", "A wide aircraft for a long way.", [
    published("aircraftModel", "A350-900"),
  ]),
  scene("cabin", "On board", "sq-a350-ulr-cabin", "Two seats at a window.", [
    verified("seat", "11A"),
    verified("seat", "17D"),
    published("aircraftConfiguration", "Two cabins"),
  ]),
];

/**
 * Without facts, the scene has just its picture and the fallback text.
 */
const SEATS = scene("vehicleCabin", "In the car", "xl-seating-reference", "Where everybody sits.", []);

/**
 * The illustrated scenes of one item: a flight for what is transport, else a drive. Trips and items have the same ids
 * here as among the records.
 */
export function readJourney(workspace: Workspace, tripId: unknown, itemId: unknown) {
  const trip = insistFound(findRow(workspace, "trip", tripId));
  const item = insistFound(findRow(workspace, "trip_item", itemId));
  // Both ids may exist and still not belong together; without this an item would be shown under
  // the title of another trip.
  insist(item.values.trip_id === trip.id, "another_trip");
  // Made for each call because it holds the title of the trip, unlike the scenes above.
  const route = scene("route", "The way", "route-map", "From door to door.", [
    recorded("route", titleOf(workspace, trip)),
  ]);
  // The two revisions move apart: itineraryRevision changes with the plan's current value,
  // factRevision with the item. A transport item gets five scenes (route, car, terminal, aircraft,
  // cabin), another item three (route, car, seats).
  return {
    format: "journey-manifest/1",
    assetRevision: "journey-assets/1",
    audience: "advisor",
    tripId: trip.id,
    itemId: item.id,
    itineraryRevision: sha256(`${trip.id}/${readPlan(workspace, trip.id).current}`),
    factRevision: revisionOf(item),
    title: titleOf(workspace, item),
    scenes: [route, CAR, ...(item.values.kind === "transport" ? FLIGHT : [SEATS])],
  };
}
