import { familyTravelExperience } from "@renderer/content/family-workspace";
import { displayValue } from "@renderer/records/display-value";
import { zolViewEditorScope } from "@renderer/records/view-editor-scope";
import type { SavedZolView } from "@shared/content/saved-views";
import { entityOf, hasMany, recordModel, refField, travelModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

const CLIENT = recordReference("client", "1");
const TRIP = recordReference("trip", "1");
const view = (context: SavedZolView["context"]) =>
  ({ context, queryId: "client:related:trips" }) as SavedZolView;

test("a saved view that is pinned to a record keeps it on any page", () => {
  const onClient = zolViewEditorScope(travelModel(), CLIENT);
  expect(onClient).toMatchObject({ record: CLIENT, context: "page", first: { id: "client:related:trips" } });
  expect(zolViewEditorScope(travelModel(), TRIP, view(CLIENT))).toMatchObject({
    record: CLIENT,
    context: CLIENT,
    first: { id: "client:related:trips" },
  });

  const foreign = zolViewEditorScope(travelModel(), TRIP, view({ ...CLIENT, workspaceId: "other" }));
  expect(foreign).toMatchObject({ record: undefined, context: null, first: undefined });
  expect(foreign.queries.every(({ contextEntity }) => !contextEntity)).toBe(true);
});

test("a value is shown as the title of its record, the label of its option, or its text", () => {
  const trip = entityOf("trip", {
    fields: {
      client_id: refField("client"),
      status: { type: "status", label: "Status", options: [{ key: "booked", label: "Booked" }] },
      start_date: { type: "date", label: "Start" },
      end_date: { type: "date", label: "End" },
    },
  });
  const shown = (key: string) => displayValue(tripRecord(), trip, key);
  expect(["client_id", "status", "start_date", "end_date", "constructor"].map(shown)).toEqual([
    "Okafor",
    "Booked",
    "2026-03-14",
    "",
    "",
  ]);
});

test("family trips offer what the model declares completely", () => {
  const relations = [
    hasMany("bookings", "trip_booking", "personal_trip_id"),
    hasMany("travelers", "trip_traveler", "trip_id"),
  ];
  const entities = [
    entityOf("household"),
    entityOf("personal_trip", { relations }),
    entityOf("trip_booking", { fields: { personal_trip_id: refField("personal_trip") } }),
    entityOf("trip_traveler", { fields: { trip_id: refField("personal_trip") } }),
  ];
  const family = recordModel(entities, { workspaceKind: "shared_workspace" });
  expect(familyTravelExperience(family)).toMatchObject({
    trip: { key: "personal_trip" },
    bookings: { id: "personal_trip:related:bookings" },
    travelers: undefined,
  });
  expect(familyTravelExperience({ ...family, presentation: { status: "incompatible" } })).toBeNull();
});
