/*
 * Tests the destination service where hosted records meet the user's local pages: guides for
 * places, notes on library items, and pins. A call first reads the record from the hosted service
 * and then writes to the page store, so the tests look at both the stored pages and the number of
 * changes. They also cover what happens between those two steps, when the store is switched or the
 * connection is lost while a read is under way.
 */
import { createDestinationService } from "@main/records/trips/destination-service";
import { blockText } from "@shared/content/reference-blocks";
import { travelRole } from "@shared/content/travel-templates";
import { createPage } from "@test/support/content-store";
import { expect, test, vi } from "vitest";
import { openOffice } from "./office";

async function openDestinations() {
  const office = await openOffice();
  const destinations = createDestinationService(office.options);
  const kyoto = office.service.reference("place", "place-kyoto");
  // The assertion rests on the sample workspace having a page for the role; a role without one
  // gives undefined.
  const pageOfRole = (role: string) =>
    office.store.snapshot().pages.find((page) => travelRole(page) === role)!;
  return { ...office, destinations, kyoto, pageOfRole };
}

test("A guide becomes the user's own page, and another member's first note goes below it", async () => {
  const { destinations, kyoto, changed, run, page, pageOfRole } = await openDestinations();
  expect(await destinations.read("ws", kyoto)).toMatchObject({
    record: { title: "Kyoto" },
    pinned: false,
    hubPageId: pageOfRole("destinations").id,
    guide: null,
  });
  const input = { reference: kyoto, note: "  Go early.\n" };
  // Both saves start before either is awaited. They have to end in one page with one change, not
  // in two guides for the same place.
  const saves = [destinations.saveGuide("ws", input), destinations.saveGuide("ws", input)];
  const [id, again] = await Promise.all(saves);
  expect(again).toBe(id);
  expect(changed).toHaveBeenCalledOnce();
  expect(page(id!)).toMatchObject({
    parentId: pageOfRole("destinations").id,
    title: "Kyoto",
    body: "Go early.",
    recordBinding: kyoto,
    layout: "document",
  });
  expect(travelRole(page(id!))).toBe("destination");
  const later = { reference: kyoto, note: "Go late.\n\nBring cash." };
  // Saving the same note a second time adds nothing, so the revision goes from 1 to 2 and stays
  // there.
  for (const _ of [1, 2]) expect(await destinations.saveGuide("ws", later)).toBe(id);
  expect(page(id!)).toMatchObject({ revision: 2, body: "Go early.\n\nGo late.\n\nBring cash." });
  // Now the page holds a structured document, so the note has to be added as blocks. Its blank
  // line separates two of them, which gives "Go late." and "Bring cash." below the empty quote.
  const document = [{ id: "a", type: "quote" as const, props: {}, content: [], children: [] }];
  run({ type: "save-page", id, expectedRevision: 2, title: "Kyoto", body: "> ", blocks: [], document });
  await destinations.saveGuide("ws", later);
  expect(page(id!).document?.map(blockText)).toEqual(["", "Go late.", "Bring cash."]);

  // One character over what a read returns: the body is cut to 16,000, while totalCharacters still
  // gives the full length. The save expects revision 4 because the page save and the added note
  // each raised it by one.
  const body = "x".repeat(16_001);
  run({ type: "save-page", id, expectedRevision: 4, title: "Kyoto", body, blocks: [], document: null });
  const { guide } = await destinations.read("ws", kyoto);
  expect(guide).toMatchObject({ state: "ready", totalCharacters: 16_001, truncated: true });
  expect(guide?.body).toHaveLength(16_000);

  const expectedPages = [{ id: id!, revision: 5 }];
  run({ type: "trash-page", id: id!, expectedPages });
  const trashed = { state: "trashed", body: "", totalCharacters: 0, truncated: false };
  expect((await destinations.read("ws", kyoto)).guide).toMatchObject(trashed);
  // A guide in the trash still belongs to its place. The save is refused rather than making a
  // second guide or changing the trashed one.
  await expect(destinations.saveGuide("ws", input)).rejects.toMatchObject({ code: "conflict" });
});

test("A guide needs the one page that guides go under", async () => {
  const { destinations, kyoto, run, pageOfRole } = await openDestinations();
  const { source, parentId } = pageOfRole("destinations");
  // The second page has the same source and parent as the hub, so it can't be told which of the
  // two should hold the guide.
  run(createPage("second-hub", { source: source!, parentId }));
  const save = destinations.saveGuide("ws", { reference: kyoto, note: "Go early." });
  await expect(save).rejects.toMatchObject({ code: "unavailable" });
});

test("An item of the library has one note, from whichever place it is opened", async () => {
  const { destinations, kyoto, service, page, pageOfRole, run } = await openDestinations();
  const { knowledge, guide } = await destinations.library("ws", {
    reference: kyoto,
    query: { kind: "venue" },
  });
  expect(guide).toBeNull();
  const [ryokan, kitchen] = knowledge.content!.entries;
  const request = {
    reference: kyoto,
    query: { kind: "venue", id: ryokan!.id },
    note: "Ask for the garden side.",
  };
  const [id] = await Promise.all([1, 2].map(() => destinations.saveLibraryNote("ws", request)));
  expect(page(id!)).toMatchObject({ title: ryokan!.name, parentId: pageOfRole("suppliers").id });
  expect((await destinations.library("ws", request)).guide).toMatchObject({ id, body: request.note });
  // The saved text already ends in "side.", but only as part of a longer sentence. That isn't a
  // repeated note, so it is added as a paragraph of its own.
  await destinations.saveLibraryNote("ws", { ...request, note: "side." });
  expect(page(id!).body).toBe("Ask for the garden side.\n\nside.");

  const anchor = service.reference("place", "place-japan");
  // Binds a page to the kitchen as seen from Japan. The read from Kyoto below still finds it, so
  // the anchor isn't part of what identifies an item's note.
  const libraryBinding = { ...page(id!).libraryBinding!, anchor, id: kitchen!.id };
  run(createPage("from-japan", { libraryBinding }));
  const fromKyoto = await destinations.library("ws", {
    reference: kyoto,
    query: { kind: "venue", id: kitchen!.id },
  });
  expect(fromKyoto.guide?.id).toBe("from-japan");
});

test("The library is only asked about a place where it is wanted and offered", async () => {
  const { destinations, kyoto, service } = await openDestinations();
  // Without the third argument the member is absent, not null, and the same holds when the model
  // doesn't offer place knowledge.
  expect(await destinations.read("ws", kyoto)).not.toHaveProperty("sharedKnowledge");
  const { sharedKnowledge } = await destinations.read("ws", kyoto, true);
  expect(sharedKnowledge?.content?.venues).toHaveLength(2);
  await service.set({ model: { placeKnowledge: false } });
  expect(await destinations.read("ws", kyoto, true)).not.toHaveProperty("sharedKnowledge");
});

test("A place is pinned under its present name", async () => {
  const { destinations, kyoto, service, store } = await openDestinations();
  // The rename happens at the service, after the office was opened. The pin's title must therefore
  // come from a fresh read and not from the caller, who sends only the reference.
  await service.record("place", "place-kyoto", { name: "Kyōto" });
  expect(await destinations.pin("ws", { reference: kyoto, pinned: true })).toBeNull();
  expect(store.snapshot().recordPins).toEqual([{ reference: kyoto, title: "Kyōto" }]);
  expect((await destinations.read("ws", kyoto)).pinned).toBe(true);
  await destinations.pin("ws", { reference: kyoto, pinned: false });
  expect(store.snapshot().recordPins).toEqual([]);
});

test("Malformed calls are refused before anything is written", async () => {
  const { destinations, kyoto, service, changed } = await openDestinations();
  const trip = service.reference("trip", "trip-japan");
  const item = { reference: kyoto, query: { kind: "venue", id: "library-kyoto-1" } };
  // Covers a reference of the wrong kind, a pinned value that isn't a boolean, notes that are
  // blank, too long or contain a null character, a library note without text or without an item
  // id, and bad offsets. A null offset is refused although a missing one is allowed.
  const calls = [
    destinations.read("ws", trip),
    destinations.pin("ws", { reference: kyoto, pinned: "yes" }),
    destinations.saveGuide("ws", { reference: kyoto, note: " \n" }),
    destinations.saveGuide("ws", { reference: kyoto, note: "a\0b" }),
    destinations.saveGuide("ws", { reference: kyoto, note: "x".repeat(16_001) }),
    destinations.saveLibraryNote("ws", item),
    destinations.saveLibraryNote("ws", { ...item, query: { kind: "venue" }, note: "Good" }),
    destinations.current("ws", -1),
    destinations.current("ws", null),
  ];
  for (const call of calls) await expect(call).rejects.toMatchObject({ code: "invalid" });
  expect(changed).not.toHaveBeenCalled();
});

test("Nothing is written once the workspace has other pages or no connection", async () => {
  const { destinations, kyoto, service, hosted, switchStore, store, changed } = await openDestinations();
  const before = store.snapshot();
  // The delay keeps the read open long enough to switch the store in the middle of the save.
  await service.fault({ path: "/read", mode: "delay", ms: 200 });
  const save = destinations.saveGuide("ws", { reference: kyoto, note: "Go early." });
  // The promise may reject before the expectation below is attached. This empty handler keeps that
  // from being reported as an unhandled rejection.
  save.catch(() => {});
  // Waits until the service has logged the read. Switching earlier would test a save that hadn't
  // started its request.
  await vi.waitFor(async () => expect((await service.log()).at(-1)?.path).toMatch(/\/read$/));
  const other = switchStore();
  await expect(save).rejects.toMatchObject({ code: "disconnected" });
  expect(await other.snapshot()).toMatchObject({ revision: before.revision });

  await service.fault({ path: "/place-library", mode: "delay", ms: 200 });
  const query = { kind: "venue", id: "library-kyoto-1" };
  const note = destinations.saveLibraryNote("ws", { reference: kyoto, query, note: "Good" });
  note.catch(() => {});
  await vi.waitFor(async () => expect((await service.log()).at(-1)?.path).toMatch(/place-library$/));
  // This time the connection goes while the library is being asked, and the note must not be
  // written from an answer that arrives afterwards.
  await hosted.disconnect("ws");
  await expect(note).rejects.toMatchObject({ code: "disconnected" });
  expect(store.snapshot()).toEqual(before);
  expect(changed).not.toHaveBeenCalled();
});
