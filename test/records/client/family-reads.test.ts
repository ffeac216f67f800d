import { RECORD_WORKSPACE, recordReference } from "@test/support/records/records";
import { expect, it } from "vitest";
import { createHousehold } from "./household";
import { connectClient, openClient } from "./record-server";

it("lists the household's records page by page, and takes only the page that was asked for", async () => {
  const household = createHousehold();
  const client = openClient({ hosted: household.hosted });
  const page = { rows: [], total: 0, limit: 50, offset: 0, checkedAt: 1 };
  household.answers["/family/records/list"] = () => page;
  await expect(client.familyOwnedList("w", { kind: "note" })).resolves.toEqual(page);
  expect(household.sent("/family/records/list")[0]?.body).toEqual({
    kind: "note",
    includeArchived: false,
    limit: 50,
    offset: 0,
  });
  await expect(client.familyOwnedList("w", { kind: "note", limit: 20 })).rejects.toThrow("invalid");
  await expect(client.familyOwnedList("w", { kind: "note", limit: 101 })).rejects.toThrow("invalid");
  expect(household.sent("/family/records/list")).toHaveLength(2);
  await expect(client.familyCashSnapshot("w", "2025-13")).rejects.toThrow("invalid");
  expect(household.sent("/family/finance/cash-snapshot")).toEqual([]);
});

it("shows a trip that is only known from an import like one without a plan", async () => {
  const household = createHousehold();
  const client = openClient({ hosted: household.hosted });
  const imported = {
    format: "family-travel-trip/1",
    ...RECORD_WORKSPACE,
    trip: {
      reference: recordReference("personal_trip", "rome"),
      title: "Rome",
      status: "completed",
      destination: null,
      startDate: null,
      endDate: null,
    },
    counts: { travelers: 2, bookings: 0, itineraryItems: 0, packingLists: 0, requirements: 0 },
  };
  household.answers["/family/travel/trip"] = () => imported;
  await expect(client.familyTravelTrip("w", "rome")).resolves.toMatchObject({
    trip: { title: "Rome", revision: 0, hasDraft: false },
    draft: null,
    versions: [],
    coverage: { bookings: "unknown", packing: "unknown", requirements: "unknown" },
    sourceSummary: { counts: imported.counts },
  });
  await expect(client.familyTravelTrip("w", "paris")).rejects.toThrow("invalid");
  household.answers["/family/travel/trip"] = () => ({ ...imported, draft: null });
  await expect(client.familyTravelTrip("w", "rome")).rejects.toThrow("invalid");
});

it("offers the family area only over a hosted connection to a household", async () => {
  const { client } = await connectClient();
  await expect(client.familyCoverage("w")).rejects.toThrow("unsupported");
  await expect(client.familyOwnedPending("w")).rejects.toThrow("unsupported");
});
