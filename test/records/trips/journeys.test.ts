/*
 * Tests the journey service, which links a local trip's items to items on the platform and shows
 * scenes for them. A link is saved by bind as a file in a folder and carries a revision; read then
 * relies on it for as long as the trip and the connection are the ones it was made for. The tests
 * change one side at a time, the trip, the platform's answers, the stored file or the connection,
 * and check which message follows.
 */
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { journeyAtlasEnabled } from "@main/records/trips/journey-handlers";
import { createJourneyService } from "@main/records/trips/journey-service";
import { validJourneyManifest } from "@shared/records/journey";
import { connectRecords, openOperations } from "@test/support/hosted-records";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const BOAT = { name: "Boat", kind: "transport", reason: "By sea" };

async function openJourneys() {
  const connected = await connectRecords();
  const folder = join(tempDir("data"), "journey-bindings");
  const journeys = createJourneyService(connected, folder);
  const trip = connected.service.reference("trip", "trip-japan");
  const plan = await openOperations(connected, "trip", trip);
  // itemLinks maps a local item id to a platform item id. An expectedRevision of 0 says that no
  // binding exists yet, and localTripRevision says which state of the trip the user saw, so tests
  // that change either side have to send new values.
  const request = {
    localWorkspaceId: "ws",
    localTrip: trip,
    platformTripId: "trip-japan",
    itemLinks: { "item-ryokan": "item-ryokan", "item-train": "item-train" },
    expectedRevision: 0,
    localTripRevision: plan.state().observed.tripRevision,
  };
  return { ...connected, journeys, folder, trip, plan, request };
}

const withoutReview = "This itinerary item has no reviewed Platform link.";
const outdated = "Local trip or connection changed. Review the Platform link again.";

test("The scenes of an item show once its link was reviewed, until the trip changes", async () => {
  const { journeys, trip, request, service, records } = await openJourneys();
  expect(await journeys.binding("ws", trip)).toBeNull();
  await expect(journeys.read("ws", trip, "item-train")).rejects.toThrow(withoutReview);
  // The second call starts while the first is still saving and is turned away at once, not queued.
  // The first one is unaffected and gives revision 1.
  const saves = [journeys.bind(request), journeys.bind(request)];
  await expect(saves[1]).rejects.toThrow("A journey link review is already being saved.");
  const binding = await saves[0];
  expect(binding).toMatchObject({ revision: 1, itemLinks: request.itemLinks });
  expect(await journeys.binding("ws", trip)).toEqual(binding);
  const journey = await journeys.read("ws", trip, "item-train");
  expect(journey).toMatchObject({
    itemId: "item-train",
    factRevision: binding?.platformFactRevisions["item-train"],
  });
  await expect(journeys.read("ws", trip, "item-dinner")).rejects.toThrow(withoutReview);

  // Renaming the trip gives it a new revision. The scenes are withheld from then on, but the
  // binding itself stays readable so that it can be renewed.
  await service.record("trip", "trip-japan", { name: "Japan in summer" });
  await expect(journeys.read("ws", trip, "item-train")).rejects.toThrow(outdated);
  expect(await journeys.binding("ws", trip)).toEqual(binding);
  // The binding's revision is right here, but the trip's revision is still the one from before the
  // rename.
  const late = journeys.bind({ ...request, expectedRevision: 1 });
  await expect(late).rejects.toThrow("Local trip changed. Refresh first.");
  const state = await records.operationRead("ws", { kind: "trip", reference: trip });
  // The check on the kind is there for the type checker, since tripRevision is read from a trip's
  // state only. An empty text would make the bind below fail.
  const localTripRevision = state.kind === "trip" ? state.observed.tripRevision : "";
  const renewed = await journeys.bind({ ...request, expectedRevision: 1, localTripRevision });
  expect(renewed.revision).toBe(2);
});

test("A link is only kept for items that the trip has or may get", async () => {
  const { journeys, request, plan, folder } = await openJourneys();
  // Makes a mapping of any size. One with 101 links is refused for its size before its made-up ids
  // are looked up, as the message shows.
  const links = (count: number) =>
    Object.fromEntries(Array.from({ length: count }, (_, at) => [`i-${at}`, "x"]));
  const refused = [
    [{ itemLinks: {} }, "Invalid exact-ID journey mapping."],
    [{ itemLinks: links(101) }, "Invalid exact-ID journey mapping."],
    [{ itemLinks: { "a.b": "item-train" } }, "Invalid exact-ID journey mapping."],
    [{ expectedRevision: 1 }, "Journey mapping changed. Refresh first."],
    [{ itemLinks: { "item-villa": "item-train" } }, "Local item changed. Refresh first."],
    [{ itemLinks: { "item-train": "item-villa" } }, "invalid"],
  ] as const;
  for (const [fields, message] of refused)
    await expect(journeys.bind({ ...request, ...fields })).rejects.toThrow(message);
  // The folder doesn't even exist: none of the refused calls got as far as writing.
  expect(() => readdirSync(folder)).toThrow("ENOENT");

  const { data } = await plan.act("add-item", BOAT);
  // The boat is still a change in an order and not yet an item of the trip. Its id can be linked
  // all the same, which is the "may get" of the test's name.
  const added = data.orders.flatMap(({ changes }) => changes).find(({ title }) => title === "Boat")!;
  const { itemLinks } = await journeys.bind({ ...request, itemLinks: { [added.id]: "item-train" } });
  expect(itemLinks).toEqual({ [added.id]: "item-train" });
});

test("What the platform says must fit together", async () => {
  const { hosted, journeys, request, trip } = await openJourneys();
  // The method is bound because it is called apart from its object below and would otherwise lose
  // its "this".
  const ask = hosted.request.bind(hosted);
  // The replaced request reads this variable at each call, so assigning a new function changes the
  // next answers without opening another office.
  let edit: (manifest: Record<string, unknown>) => object = (manifest) => manifest;
  hosted.request = async (id, path, ...rest) => {
    const reply = (await ask(id, path, ...rest)) as { data: Record<string, unknown> };
    return path.includes("/journey/") ? { data: edit(reply.data) } : reply;
  };
  const unavailable = "Platform journey is unavailable.";
  // In the first edit each manifest takes its own item id as the itinerary revision. The request
  // links two items, so the two answers disagree, which looks like an itinerary that changed
  // between them. The other edits spoil a single manifest: an empty revision, another item's id,
  // or six scenes.
  const edits = [
    [
      (manifest) => ({ ...manifest, itineraryRevision: manifest.itemId }),
      "Platform itinerary changed during review.",
    ],
    [(manifest) => ({ ...manifest, itineraryRevision: "" }), unavailable],
    [(manifest) => ({ ...manifest, itemId: "another" }), unavailable],
    [(manifest) => ({ ...manifest, scenes: Array(6).fill((manifest.scenes as object[])[0]) }), unavailable],
  ] satisfies [typeof edit, string][];
  for (const [change, message] of edits) {
    edit = change;
    await expect(journeys.bind(request)).rejects.toThrow(message);
  }
  // A bind that fails while checking the platform's answers leaves no binding behind.
  expect(await journeys.binding("ws", trip)).toBeNull();
});

test("A fact proves no more than its source", () => {
  const fact = { key: "gate", value: "B18", source: "Trip sheet", sourceKind: "trip-sheet" };
  // The empty texts are accepted by the validator, so the evidence alone decides between the two
  // results: a trip sheet can show that something was recorded, but not that a booking was
  // verified.
  const manifest = (evidence: string) => ({
    format: "journey-manifest/1",
    assetRevision: "journey-assets/1",
    audience: "advisor",
    tripId: "",
    itemId: "",
    itineraryRevision: "",
    factRevision: "",
    title: "",
    scenes: [
      { kind: "terminal", id: "", title: "", assetId: "", fallback: "", facts: [{ ...fact, evidence }] },
    ],
  });
  expect(validJourneyManifest(manifest("trip-recorded"))).toBe(true);
  expect(validJourneyManifest(manifest("booking-verified"))).toBe(false);
});

test("A binding counts only for the connection that it was reviewed over", async () => {
  const { hosted, journeys, request, trip, folder } = await openJourneys();
  const binding = await journeys.bind(request);
  // One bind has written one file, so the first name in the folder is the binding's.
  const path = join(folder, readdirSync(folder)[0]!);
  writeFileSync(path, JSON.stringify({ ...binding, platformAccountId: "somebody-else" }));
  const foreign = "Journey binding no longer matches this connection.";
  await expect(journeys.binding("ws", trip)).rejects.toThrow(foreign);
  // The new account reviews the links for itself.
  await expect(journeys.bind({ ...request, expectedRevision: 1 })).rejects.toThrow("Refresh first.");
  // The other account's binding counts as none, so the request with expectedRevision 0 succeeds
  // and the numbering starts again at 1. That is why the result equals the first binding.
  expect(await journeys.bind(request)).toEqual(binding);
  expect(await journeys.binding("ws", trip)).toEqual(binding);
  // Broken JSON is reported as an error and not taken for a missing binding, which would give
  // null.
  writeFileSync(path, "{");
  await expect(journeys.binding("ws", trip)).rejects.toThrow("Journey binding is unreadable.");
  await hosted.disconnect("ws");
  await expect(journeys.binding("ws", trip)).rejects.toThrow("Journey connection unavailable.");
});

test("Only a development build shows journeys, and only when asked to", () => {
  // The setting has to be the exact text "true"; "1" doesn't count. When the first argument is
  // true, the setting makes no difference.
  expect(journeyAtlasEnabled(false, "true")).toBe(true);
  expect(journeyAtlasEnabled(false, "1")).toBe(false);
  expect(journeyAtlasEnabled(true, "true")).toBe(false);
});
