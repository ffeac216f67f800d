import {
  autoCreateRecordPages,
  belongsToModel,
  readableTripTitle,
  recordPageKind,
  tripStatusFilter,
  workspaceExperience,
} from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { changed } from "@test/support/records/changed";
import { entityOf, travelModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

const TRAVEL = { key: "b", version: "1", label: "B", digest: "d", revision: "1" };

test("a model with clients that have trips is a travel practice, with whatever else it declares whole", () => {
  expect(workspaceExperience(travelModel())).toMatchObject({
    kind: "travel",
    client: { key: "client" },
    trip: { key: "trip" },
    clientTrips: { id: "client:related:trips" },
    clientField: "client_id",
    person: { key: "traveler" },
    tripPeople: { id: "trip:related:participants" },
    tripBookings: { id: "trip:related:items" },
    days: { key: "trip_day" },
  });
  const withoutTravelers = changed(travelModel(), "entities.4.fields.involvement.options.0.key", "driving");
  expect(workspaceExperience(withoutTravelers)).not.toHaveProperty("person");
  expect(recordPageKind(withoutTravelers, "traveler")).toBeNull();
});

test.each<[string, string, unknown]>([
  ["the field is no reference", "entities.1.fields.client_id.type", "text"],
  ["the field names another entity", "entities.1.fields.client_id.entity", "traveler"],
  ["the relations are no list", "entities.0.relations", { trips: true }],
  ["trips are only listed for a client", "queries.3.contextEntity", "client"],
  [
    "the presentation is of another kind",
    "presentation",
    { status: "ready", experience: { kind: "generic" } },
  ],
  ["the blueprint doesn't fit", "blueprint", { ...TRAVEL, status: "incompatible", errors: [] }],
])("it is a generic workspace when %s", (_reason, path, member) => {
  expect(travelModel().queries[3]?.id).toBe("trip:all");
  expect(workspaceExperience(changed(travelModel(), path, member))).toEqual({ kind: "generic" });
});

test("pages are created with clients and trips, unless a ready blueprint decides", () => {
  const created = (model: ZolModel) =>
    ["client", "trip", "traveler", "constructor"].filter((key) => autoCreateRecordPages(model, key));
  expect(created(travelModel())).toEqual(["client", "trip"]);
  const effective = workspaceBlueprint();
  expect(created(travelModel({ blueprint: { ...TRAVEL, status: "ready", effective } }))).toEqual(["trip"]);
  expect(created(travelModel({ blueprint: { ...TRAVEL, status: "incompatible", errors: [] } }))).toEqual([]);
});

test("a reference belongs to the model of its workspace that has its entity", () => {
  const trip = recordReference("trip", "1");
  expect(belongsToModel(travelModel(), trip)).toBe(true);
  expect(belongsToModel(travelModel(), { ...trip, entity: "boat" })).toBe(false);
  expect(belongsToModel(travelModel({ workspaceId: "other" }), trip)).toBe(false);
});

test("a filter that no trip passes is not the same as none", () => {
  const trip = (...keys: string[]) =>
    entityOf("trip", {
      fields: { status: { type: "status", label: "", options: keys.map((key) => ({ key, label: key })) } },
    });
  const mixed = trip("planning", "booked", "completed", "refunded");
  expect(tripStatusFilter(mixed, "active")).toEqual(["planning", "booked"]);
  expect(tripStatusFilter(mixed, "previous")).toEqual(["completed", "refunded"]);
  expect(tripStatusFilter(mixed, "all")).toBeNull();
  expect(tripStatusFilter(trip("completed"), "active")).toEqual([]);
  expect(tripStatusFilter(trip(), "active")).toBeNull();
  expect(tripStatusFilter(entityOf("trip"), "active")).toBeNull();
});

test("a trip is named by its client, its route and its month", () => {
  const trip = tripRecord();
  expect(readableTripTitle(trip)).toBe("Okafor · Lisbon and Porto · Mar 2026");
  expect(readableTripTitle(changed(trip, "values.route_summary", ""))).toBe("Okafor · Lisbon · Mar 2026");
  for (const start of ["March", "2026-99-99", null, undefined])
    expect(readableTripTitle(changed(trip, "values.start_date", start))).toBe("Okafor · Lisbon and Porto");
  expect(readableTripTitle(changed(trip, "references.client_id", undefined))).toBe("Lisbon");
  expect(readableTripTitle(changed(trip, "reference.entity", "client"))).toBe("trip-1 · Lisbon");
});
