/*
 * Checks which pages a record gets when it is provisioned, where they are put and when nothing may
 * be made. Most tests call provisionRecordPages on a real store and then read its pages, views and
 * files; one calls the plan itself with a snapshot it has altered. The layout comes from the
 * built-in travel model or from a blueprint in the model. The last test covers the way back, from
 * a page to the record that owns it.
 */
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { recordPageId } from "@main/content/plans/page-plan";
import { recordPagePlan } from "@main/content/plans/record-page-plan";
import { recordOwnerForPage } from "@shared/content/record-owner";
import type { ZolModel } from "@shared/records/zol-model";
import { contentPage } from "@test/support/content";
import { createStore } from "@test/support/content-store";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { changed } from "@test/support/records/changed";
import { entityOf, travelModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

/**
 * The title is made of entity and id, so recordOf("client") is called "client 1".
 */
const recordOf = (entity: string, id = "1") =>
  tripRecord({
    reference: recordReference(entity, id),
    title: `${entity} ${id}`,
    references: {},
    values: {},
  });

function blueprintModel(fields: Partial<ZolModel> = {}): ZolModel {
  const effective = workspaceBlueprint();
  // Takes over the client's template and adds a collection, which asks for a page "Shelf" that
  // holds the boats.
  const shelf = { ...effective.pageTemplates.client, collection: { key: "shelf", label: "Shelf" } };
  Object.assign(effective.pageTemplates, { boat: shelf });
  const model = travelModel({
    blueprint: {
      key: "travel",
      version: "2",
      label: "T",
      digest: "d",
      revision: "1",
      status: "ready",
      effective,
    },
    ...fields,
  });
  const items = model.entities.find(({ key }) => key === "trip_item");
  // Without a trip_item entity this would write to a throwaway object and change nothing.
  Object.assign(items?.fields ?? {}, { name: { type: "text", label: "Name" } });
  // The blueprint has a template for "boat", so the model gets an entity of that key as well. The
  // list is copied, not extended in place.
  return { ...model, entities: [...model.entities, entityOf("boat")] };
}

test("a client's page comes with the travel pages around it, in one step and once", () => {
  const { store, page, file } = createStore();
  const { revision } = store.snapshot();
  const id = store.provisionRecordPages(travelModel(), recordOf("client"));
  const after = store.snapshot();
  // Ten pages in total, but one step of the revision: the page that was there, eight travel pages
  // and the client's own.
  expect(after.revision).toBe(revision + 1);
  expect(after.pages).toHaveLength(1 + 8 + 1);
  expect(page(id)).toMatchObject({ title: "client 1", recordBinding: recordReference("client", "1") });
  expect(page(page(id).parentId ?? "").title).toBe("Clients");
  // View ids are derived from the page id. The first ends in "-view", the second adds
  // "client_person", and the page lists them in the same order.
  expect(after.savedViews.map((view) => [view.id, view.queryId])).toEqual([
    [`${id}-view`, "client:related:trips"],
    [`${id}-view-client_person`, "client:related:people"],
  ]);
  expect(page(id).queryViews).toEqual(after.savedViews.map((view) => ({ id: view.id })));
  expect(after.pages.every(({ fileState }) => fileState === "ready")).toBe(true);
  expect(JSON.parse(file(`pages/${id}/page.json`)).title).toBe("client 1");

  expect(store.provisionRecordPages(travelModel(), recordOf("client"))).toBe(id);
  // Compares the whole snapshot, so the second call may not even raise the revision.
  expect(store.snapshot()).toEqual(after);
});

test("a trip's page holds its notes, and older travel pages get one for people", () => {
  const { store, page } = createStore("travel");
  const trip = store.provisionRecordPages(travelModel(), recordOf("trip"));
  expect(page(trip)).toMatchObject({
    layout: "collection",
    body: "",
    document: null,
    parentId: "home-trips",
  });
  expect(page(`${trip}-notes`)).toMatchObject({ title: "Advisor notes", parentId: trip });

  const older = store.snapshot();
  // Takes the people page out of a snapshot and gives the result straight to the plan, without
  // changing the store. The plan has to list "home-people" before the person's page, which names
  // it as parent.
  older.pages = older.pages.filter(({ id }) => id !== "home-people");
  const [people, person] = recordPagePlan(older, travelModel(), recordOf("traveler"), 1).pages;
  expect([people?.id, person?.parentId]).toEqual(["home-people", "home-people"]);
});

test("nothing is made for a record whose page, or the page above it, is in the trash", () => {
  const { store, run, page, refuses } = createStore("travel");
  const id = store.provisionRecordPages(travelModel(), recordOf("client"));
  // A page just provisioned has revision 1, and trashing it requires the caller to name that
  // revision.
  run({ type: "trash-page", id, expectedPages: [{ id, revision: 1 }] });
  refuses("trashed", () => store.provisionRecordPages(travelModel(), recordOf("client")));
  const trips = { id: "home-trips", revision: page("home-trips").revision };
  // No trip has a page yet, so the refusal that follows comes from the trashed page above.
  run({ type: "trash-page", id: trips.id, expectedPages: [trips] });
  refuses("trashed", () => store.provisionRecordPages(travelModel(), recordOf("trip")));
  refuses("unsupported", () => store.provisionRecordPages(travelModel(), recordOf("trip_day")));
  // The model is for workspace "x" and the record isn't. "home-trips" is still in the trash, so
  // the answer "invalid" shows that this mismatch is found before the trash is looked at.
  refuses("invalid", () => store.provisionRecordPages(travelModel({ workspaceId: "x" }), recordOf("trip")));
});

test("a blueprint lays out the pages of its records", () => {
  const { store, page } = createStore("travel");
  const id = store.provisionRecordPages(blueprintModel(), tripRecord());
  const trip = page(id);
  // The source id is put together from the blueprint's key "travel", its version "2" and the
  // entity "trip".
  expect(trip).toMatchObject({
    title: "Okafor · Lisbon and Porto · Mar 2026",
    parentId: "home-trips",
    body: "## Overview\n\n> What matters?",
    source: { id: "blueprint/travel/2/trip", revision: 1 },
    queryViews: [{ id: `${id}-v0` }],
  });
  // The trip's subpages are the last two in the store, parent before child. The inner one has no
  // section mark of its own, so its owner is found by climbing through the itinerary to the trip.
  const [days, notes] = store.snapshot().pages.slice(-2);
  expect(days).toMatchObject({
    title: "Itinerary",
    parentId: id,
    operational: { format: "travel-section/1", section: "itinerary", reference: trip.recordBinding },
  });
  expect(notes).toMatchObject({ parentId: days?.id, operational: null });
  expect(recordOwnerForPage(store.snapshot().pages, notes?.id ?? "")?.id).toBe(id);

  const boats = ["1", "2"].map((boat) =>
    page(store.provisionRecordPages(blueprintModel(), recordOf("boat", boat))),
  );
  // Two boats, one parent: the second boat has to find the "Shelf" made for the first instead of
  // making another.
  expect(new Set(boats.map(({ parentId }) => parentId)).size).toBe(1);
  expect(page(boats[0]?.parentId ?? "")).toMatchObject({
    title: "Shelf",
    layout: "collection",
    parentId: null,
  });
});

test("a blueprint that doesn't fit its model leaves the store as it is", () => {
  const { store, refuses } = createStore("travel");
  // Plain objects inherit a property named "constructor", so a careless lookup among the entity's
  // fields would find something. The column must count as unknown all the same.
  const column = "blueprint.effective.pageTemplates.trip.views.0.columns.0";
  refuses("invalid", () =>
    store.provisionRecordPages(changed(blueprintModel(), column, "constructor"), tripRecord()),
  );
  const incompatible = changed(blueprintModel(), "blueprint.status", "incompatible");
  refuses("unsupported", () => store.provisionRecordPages(incompatible, tripRecord()));
});

test("a page file that could not be written follows with the next record", () => {
  const { store, page, path, file } = createStore("travel");
  // The page id follows from the reference alone, so the test can occupy the page's path before
  // the page exists.
  const id = recordPageId(recordReference("client", "1"));
  const target = path(`pages/${id}/page.json`);
  mkdirSync(dirname(target), { recursive: true });
  writeFileSync(target, "mine");
  // The call throws, but the page is already in the store by then: only its file is held back, and
  // the foreign file keeps its text.
  expect(() => store.provisionRecordPages(travelModel(), recordOf("client"))).toThrow("conflict");
  expect(file(`pages/${id}/page.json`)).toBe("mine");
  rmSync(target);
  // Provisions another client, not the first one again. Writing its files also catches up on the
  // one left over.
  store.provisionRecordPages(travelModel(), recordOf("client", "2"));
  expect(page(id).fileState).toBe("ready");
});

test("a section belongs to its trip wherever it lies, other pages to the record above them", () => {
  const reference = recordReference("trip", "1");
  const operational = { format: "travel-section/1", section: "fees", reference } as const;
  const pages = [
    contentPage("trip", { recordBinding: reference }),
    contentPage("client", { recordBinding: recordReference("client", "1") }),
    contentPage("fees", { parentId: "client", operational }),
    contentPage("inner", { parentId: "fees" }),
    contentPage("note", { parentId: "client" }),
    contentPage("trashed", { parentId: "client", trashRootId: "trashed" }),
    contentPage("loop", { parentId: "loop" }),
  ];
  // "fees" lies below the client but its mark names the trip, and "inner" follows "fees". The
  // trashed page has no owner although its parent is a client. "loop" is its own parent, so the
  // climb must notice a page it has already met.
  const owners = ["trip", "fees", "inner", "note", "trashed", "loop", "nothing"].map(
    (id) => recordOwnerForPage(pages, id)?.id,
  );
  expect(owners).toEqual(["trip", "trip", "trip", "client", undefined, undefined, undefined]);
});
