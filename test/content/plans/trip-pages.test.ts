/*
 * Checks the commands that make a trip's planning pages and later rearrange them. createTrip
 * builds a full trip "t" and returns helpers that form commands from the store's current
 * revisions. One command, prepare-trip-notebook, puts untouched planning pages in the trash and
 * leaves a page for notes; the other, prepare-operational-pages, marks pages as sections and
 * groups them. The tests run through repeated commands, pages that somebody used, and pages
 * already in the trash.
 */
import type { ContentCommand } from "@shared/content/content-command";
import type { SavedZolView } from "@shared/content/saved-views";
import type { ContentPage } from "@shared/content/types";
import { createPage, createStore } from "@test/support/content-store";
import { recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

const record = recordReference("trip", "1");

/**
 * The defaults describe a view of trip items without a context; fields come last and override
 * them.
 */
const savedView = (id: string, fields: Partial<SavedZolView>): SavedZolView => ({
  id,
  revision: 1,
  title: id,
  authorityId: record.authorityId,
  workspaceId: record.workspaceId,
  modelDigest: "m",
  queryId: "trip:related:items",
  context: null,
  filters: {},
  sort: { field: "id", direction: "asc" },
  columns: [],
  layout: "table",
  ...fields,
});

/** A trip as older versions made it, with all its planning pages. */
function createTrip() {
  const opened = createStore("travel");
  const { run, store, page } = opened;
  const template = {
    type: "apply-travel-template",
    title: "Lisbon",
    clientId: null,
    fullTrip: true,
  } as const;
  run({ ...template, id: "t", template: "trip", parentId: "home-trips" });
  run({ type: "bind-record", id: "t", expectedRevision: 1, reference: record });
  // Lays the given fields over the page as it is now and sends its current revision, so a test
  // names just what it changes.
  const save = (id: string, fields: Partial<ContentPage>) => {
    const { title, body, blocks, document, revision } = { ...page(id), ...fields };
    run({ type: "save-page", id, expectedRevision: revision, title, body, blocks, document });
  };
  // The revision is read when the command is built, so a command should be run before anything
  // else changes "t".
  const notebook = (protectedPageIds: string[] = []): ContentCommand => ({
    type: "prepare-trip-notebook",
    id: "t",
    expectedRevision: page("t").revision,
    protectedPageIds,
  });
  // By default it names every page in the store with its revision, read anew on each call. A
  // shorter list is refused with "conflict", as the sections test shows with "t-itinerary" alone.
  const operational = (ids = store.snapshot().pages.map(({ id }) => id)): ContentCommand => ({
    type: "prepare-operational-pages",
    id: "t",
    expectedRevision: page("t").revision,
    expectedPages: ids.map((id) => ({ id, revision: page(id).revision })),
    protectedPageIds: [],
  });
  const trashed = () =>
    store
      .snapshot()
      .pages.filter(({ trashRootId }) => trashRootId)
      .map(({ id }) => id);
  return { ...opened, template, save, notebook, operational, trashed };
}

test("a template's pages are made once, each section once to a trip", () => {
  const { run, store, refuses, template, page } = createTrip();
  const { revision } = store.snapshot();
  const repeated = { ...template, id: "t", template: "trip", parentId: "home-trips" } as const;
  // The same command again is accepted and does nothing, while the same id with another title is a
  // conflict.
  expect(run(repeated).revision).toBe(revision);
  refuses("conflict", () => run({ ...repeated, title: "Porto" }));
  // The full trip already has "t-budget", so a second budget under the same trip is refused even
  // with a new id.
  refuses("conflict", () => run({ ...template, id: "b", template: "budget", parentId: "t" }));
  refuses("conflict", () => run({ ...template, id: "w", template: "workspace", parentId: null }));
  refuses("invalid", () => run({ ...template, id: "c", template: "client", parentId: "home-trips" }));
  run({ ...template, id: "c", template: "client", parentId: "home-clients" });
  run({ ...template, id: "t2", template: "trip", parentId: "home-trips", clientId: "c", fullTrip: false });
  // Given a client, the new trip's document opens with a block named after the page, "t2-client".
  expect(page("t2").document?.[0]?.id).toBe("t2-client");
  // "home-trips" exists but isn't a client's page, so its id won't do as clientId.
  refuses("invalid", () => run({ ...repeated, id: "t3", clientId: "home-trips" }));
});

test("an untouched trip becomes a notebook, once", () => {
  const { run, page, notebook, trashed, store } = createTrip();
  run(notebook());
  // Five planning pages go to the trash. "t-decisions" isn't among them: it stays under the trip,
  // emptied and renamed to "Advisor notes".
  expect(trashed()).toEqual(["t-brief", "t-itinerary", "t-booking-files", "t-budget", "t-travel-pack"]);
  expect(page("t-decisions")).toMatchObject({
    title: "Advisor notes",
    body: "",
    document: null,
    parentId: "t",
  });
  expect(page("t")).toMatchObject({ layout: "collection", body: "", document: null, title: "Lisbon" });
  const { revision } = store.snapshot();
  // Revision 0 is long out of date, yet there is no conflict: the trip is already a notebook, and
  // that is found before the revision matters.
  expect(run({ ...notebook(), expectedRevision: 0 } as ContentCommand).revision).toBe(revision);
});

test("whatever a person wrote, filed, linked or left unsaved stays", () => {
  const { run, store, save, notebook, trashed, page } = createTrip();
  // From here on each planning page gets its own reason to stay: text in the budget, a file on the
  // itinerary, a reused file on the travel pack, a page below the booking files, a link to the
  // brief and a new title for the decisions.
  save("t-budget", { body: "500" });
  const bytes = Buffer.from("text");
  store.ingest("op", "a.txt", bytes, "asset", "t-itinerary");
  // The same bytes as before, with reuse on and for another page. That page must count as used
  // too, though its file isn't new content.
  store.fileIntake("again", {
    name: "a.txt",
    originalName: "a.txt",
    text: null,
    mime: "text/plain",
    bytes,
    pageId: "t-travel-pack",
    category: "other",
    reuse: true,
  });
  run(createPage("below", { parentId: "t-booking-files" }));
  const target = {
    authority: "workspace-content",
    workspaceId: store.snapshot().contentWorkspaceId ?? "",
    itemId: "t-brief",
    targetKind: "page",
    blockId: "",
    revision: 0,
  } as const;
  const props = { ...target, label: "Brief", view: "inline" } as const;
  const document = [
    { id: "b", type: "paragraph", props: {}, content: [{ type: "reference", props }], children: [] },
  ] as ContentPage["document"];
  run(createPage("linking", { document }));
  save("t-decisions", { title: "Decisions" });
  // Nothing was written on "t" itself; naming it as protected is what keeps its text.
  run(notebook(["t"]));
  expect(trashed()).toEqual([]);
  expect(page("t").body).not.toBe("");
  expect(page("t-decisions").title).toBe("Decisions");
});

test("the starter's own view and client card count as untouched, changed ones don't", () => {
  // Plays the same steps on two separate trips, once with the starter's own values and once with a
  // changed view and client.
  const trips = [true, false].map((isUntouched) => {
    const { run, template, page, notebook, trashed } = createTrip();
    run({ ...template, id: "c", template: "client", parentId: "home-clients" });
    run({ ...template, id: "u", template: "trip", parentId: "home-trips", clientId: "c" });
    run({ type: "bind-record", id: "u", expectedRevision: 1, reference: recordReference("trip", "2") });
    // Sorting by "date" matches what the starter would have made; sorting by "title" marks the
    // view as changed by somebody, and the itinerary stays out of the trash.
    const view = savedView("u-itinerary-view", {
      queryId: "trip:related:days",
      context: recordReference("trip", "2"),
      sort: { field: isUntouched ? "date" : "title", direction: "asc" },
    });
    run({ type: "save-view", expectedRevision: 0, view });
    run({ type: "set-page-views", id: "u-itinerary", expectedRevision: 1, views: [{ id: view.id }] });
    if (!isUntouched) {
      // The client's page is renamed and "u" isn't touched, yet this is enough for "u" to keep its
      // text.
      const { blocks, body, document } = page("c");
      run({ type: "save-page", id: "c", expectedRevision: 1, title: "Renamed", blocks, body, document });
    }
    // The revision in this command is that of "t". It fits "u" because both trips were created and
    // then bound once, which puts each at revision 2.
    run({ ...notebook(), id: "u" } as ContentCommand);
    return { hasText: page("u").body !== "", isItineraryRetired: trashed().includes("u-itinerary") };
  });
  expect(trips).toEqual([
    { hasText: false, isItineraryRetired: true },
    { hasText: true, isItineraryRetired: false },
  ]);
});

test("a trip without a page for notes gets one", () => {
  const { run, store, page, notebook } = createTrip();
  run({ type: "trash-page", id: "t-decisions", expectedPages: [{ id: "t-decisions", revision: 1 }] });
  run(notebook());
  const added = store.snapshot().pages.at(-1);
  // With "t-decisions" in the trash, a new page is added at the end instead of restoring the old
  // one. Its id is generated, so just its form is checked: "advisor-" and 24 word characters.
  expect(added).toMatchObject({ id: expect.stringMatching(/^advisor-\w{24}$/), title: "Advisor notes" });
  expect(page("t").layout).toBe("collection");
});

test("a trip's sections are marked, grouped and made complete", () => {
  const { run, refuses, store, page, operational } = createTrip();
  refuses("conflict", () => run(operational(["t-itinerary"])));
  run(operational());
  const sections = store.snapshot().pages.filter((entry) => entry.operational);
  expect(sections).toHaveLength(12);
  // "money" is a group: the budget page moves below it and stands there with fees, invoices and
  // payments, in this order.
  const money = sections.find((entry) => entry.operational?.section === "money");
  expect(page("t-budget")).toMatchObject({
    title: "Budget & payments",
    parentId: money?.id,
    operational: { format: "travel-section/1", section: "budget", reference: record },
  });
  const grouped = sections.filter(({ parentId }) => parentId === money?.id);
  expect(grouped.map((entry) => entry.operational?.section)).toEqual([
    "budget",
    "fees",
    "invoices",
    "payments",
  ]);
  const { revision } = store.snapshot();
  expect(run(operational()).revision).toBe(revision);

  // The view belongs to trip "2" but is put on the budget page of trip "1". Such a page isn't
  // accepted as a section of this trip, so the command that had just been a harmless repeat now
  // ends in a conflict.
  const view = savedView("v", { context: recordReference("trip", "2") });
  run({ type: "save-view", expectedRevision: 0, view });
  run({ type: "set-page-views", id: "t-budget", expectedRevision: 2, views: [{ id: "v" }] });
  refuses("conflict", () => run(operational()));
});

test("a section whose page lies in the trash isn't made anew, and holds up no other", () => {
  const { run, store, page, operational } = createTrip();
  run(operational());
  const idOf = (section: string) =>
    store.snapshot().pages.find((entry) => entry.operational?.section === section)!.id;
  // The ids are collected while the three sections are still in place.
  const [time, fees, money] = [idOf("time"), idOf("fees"), idOf("money")];
  const move = { type: "move-page", id: fees, parentId: "t", beforeId: null } as const;
  // Moves the fees out of their group first, because trashing "money" takes along the pages below
  // it.
  run({ ...move, expectedRevision: page(fees).revision });
  for (const id of [time, money]) {
    // Trashing needs the page and its children with their current revisions, so the list is built
    // from a fresh snapshot in each round.
    const inside = store.snapshot().pages.filter((entry) => entry.id === id || entry.parentId === id);
    const expectedPages = inside.map((entry) => ({ id: entry.id, revision: entry.revision }));
    run({ type: "trash-page", id, expectedPages });
  }
  const before = store.snapshot();
  // Equality of the whole snapshot covers two things: the trashed groups aren't replaced, and the
  // fees stay directly under the trip.
  expect(run(operational())).toEqual(before);
});
