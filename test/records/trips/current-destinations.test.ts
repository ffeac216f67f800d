/*
 * Tests how the destination service finds the places of trips that haven't ended, from the trips
 * themselves and from their legs. Each test opens its own office with sample records and reads
 * through a helper that reduces the answer to ids. The limits are tested too: trips come in pages
 * of a hundred, and legs stop at a thousand.
 */
import { createDestinationService } from "@main/records/trips/destination-service";
import type { RecordQuery } from "@shared/records/record-query";
import { expect, test } from "vitest";
import { openOffice } from "./office";

async function openTrips() {
  const office = await openOffice();
  const destinations = createDestinationService(office.options);
  // Reduces the answer to a map from place id to trip ids and keeps partialLegs and nextOffset
  // beside it, so that a test can compare all of it at once.
  async function current(offset?: number) {
    const { destinations: found, ...rest } = await destinations.current("ws", offset);
    const trips = found.map((each) => [
      each.reference.recordId,
      each.trips.map(({ reference }) => reference.recordId),
    ]);
    return { ...rest, trips: Object.fromEntries(trips) };
  }
  return { ...office, current };
}

test("Trips that have not ended name their destinations, and so do their legs", async () => {
  const { current, service } = await openTrips();
  const trips = {
    "place-kyoto": ["trip-japan"],
    "place-naples": ["trip-naples"],
    "place-tokyo": ["trip-japan"],
  };
  expect(await current()).toEqual({ trips, partialLegs: false, nextOffset: null });
  await service.record("trip", "trip-naples", { status: "cancelled" });
  expect((await current()).trips).not.toHaveProperty("place-naples");
});

test("Trips are read a hundred at a time", async () => {
  const { current, service } = await openTrips();
  const trip = { status: "planning", destination_id: "place-naples" };
  const ids = Array.from({ length: 100 }, (_, index) => `a-${index}`);
  await Promise.all(ids.map((id) => service.record("trip", id, trip)));
  const first = await current();
  expect(first).toMatchObject({ nextOffset: 100, partialLegs: false });
  // The hundred new trips fill the first page, so trip-naples, which has the same destination,
  // isn't among them yet. Both sides are sorted because only membership matters here.
  expect(first.trips["place-naples"]?.toSorted()).toEqual(ids.toSorted());
  const second = await current(100);
  expect(second).toMatchObject({ nextOffset: null, trips: { "place-tokyo": ["trip-japan"] } });
});

test("At most a thousand legs are read", async () => {
  const { current, records } = await openTrips();
  const { query } = records;
  const pages: unknown[] = [];
  // Answers each page of legs with the first leg repeated a hundred times and a total of 1,001.
  // The service then sees more legs than it may read, without a thousand records having to be
  // made.
  records.query = async (id, input) => {
    const { queryId, offset } = input as RecordQuery;
    if (queryId !== "trip_leg:all") return query(id, input);
    pages.push(offset);
    const reply = await query(id, { ...(input as RecordQuery), offset: 0 });
    return { ...reply, rows: Array(100).fill(reply.rows[0]), total: 1_001 };
  };
  expect(await current()).toMatchObject({ partialLegs: true });
  // Ten pages of a hundred make the thousand. The last leg isn't fetched, and partialLegs says so.
  expect(pages).toEqual([0, 100, 200, 300, 400, 500, 600, 700, 800, 900]);
});

test("Nothing is asked for when every status means that the trip has ended", async () => {
  const { current, service, model } = await openTrips();
  const options = ["completed", "cancelled", "refunded"].map((key) => ({ key, label: key }));
  // Works on a copy, so the office's own model keeps its status options.
  const entities = structuredClone(model.entities);
  Object.assign(entities.find(({ key }) => key === "trip")!.fields.status!, { options });
  await service.set({ model: { entities } });
  expect(await current()).toEqual({ trips: {}, partialLegs: false, nextOffset: null });
  // The model was the last thing requested: with no open status to ask for, no query for trips
  // followed it.
  expect((await service.log()).at(-1)?.path).toMatch(/model$/);

  await service.set({ model: { queries: [] } });
  await expect(current()).rejects.toMatchObject({ code: "unsupported" });
});
