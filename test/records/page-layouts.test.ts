/*
 * Checks which layout and which profile a record's page gets, given a workspace model and a page.
 * Small builders supply the two inputs: a travel model with or without a blueprint, and a page
 * bound to a record. The first suite passes them to the layout functions, where null means that no
 * trip layout applies and the page is treated like any other. The second suite builds an entity
 * with a chosen profile and reads back the resolved fields, then asks whether a page counts as a
 * profile and which person a relationship stands for. The checks are plain function calls with no
 * rendering, and nothing has to be set up between them.
 */
import type { ContentPage } from "@shared/content/types";
import {
  clientPagePresentation,
  defaultTripPagePresentation,
  personProfilePresentation,
  tripPagePresentation,
} from "@shared/records/page-layouts";
import { TRIP_PAGE_WIDGETS } from "@shared/records/page-presentations";
import { isProfilePage, recordProfile, relationshipProfile } from "@shared/records/record-profile";
import type { ZolModel } from "@shared/records/zol-model";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { changed } from "@test/support/records/changed";
import { entityOf, recordModel, travelModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { describe, expect, it } from "vitest";

/**
 * These parts are common to both blueprint states below. Status is added beside them, with an
 * effective blueprint when it is ready and a list of errors when it is incompatible.
 */
const PROJECTION = { key: "b", version: "1", label: "B", digest: "d", revision: "1" };
const trip = recordReference("trip", "1");
const client = recordReference("client", "1");
/**
 * The given fields are spread last, so they win over the defaults. A page without a record
 * therefore has to pass recordBinding: null through them, because an undefined first argument
 * would fall back to the trip.
 */
const pageOf = (recordBinding = trip, fields: Partial<ContentPage> = {}) =>
  ({ recordBinding, isTemplate: false, source: null, ...fields }) as ContentPage;
const withBlueprint = (effective = workspaceBlueprint()) =>
  travelModel({ blueprint: { ...PROJECTION, status: "ready", effective } });
const incompatible = travelModel({ blueprint: { ...PROJECTION, status: "incompatible", errors: [] } });

describe("the layout of a record's page", () => {
  it("is the built-in one, unless a ready blueprint has another", () => {
    expect(tripPagePresentation(travelModel(), pageOf())).toEqual(defaultTripPagePresentation());
    // The support blueprint lays the trip page out with a single full-width route, and that list
    // replaces the built-in one instead of being merged with it.
    expect(tripPagePresentation(withBlueprint(), pageOf())?.widgets).toEqual([
      { kind: "route", span: "full" },
    ]);
    // Just the presentation is taken out here and the trip's page template stays, which leads back
    // to the built-in layout. Taking out the whole template gives null instead, as a row of the
    // table below shows.
    const unlaid = changed(workspaceBlueprint(), "pageTemplates.trip.presentation", undefined);
    expect(tripPagePresentation(withBlueprint(unlaid), pageOf())).toEqual(defaultTripPagePresentation());
    expect(clientPagePresentation(travelModel(), pageOf(client))?.format).toBe("client-page/1");
    expect(personProfilePresentation(travelModel(), recordReference("traveler", "1"))?.format).toBe(
      "person-page/1",
    );
  });

  const fixed = workspaceBlueprint();
  // The path continues below the trip's presentation, so "widgets.0.span" reaches the width of the
  // first widget and the rest of the layout stays valid. Each row thus fails for one reason.
  const laidOut = (path: string, member: unknown) =>
    withBlueprint(changed(fixed, `pageTemplates.trip.presentation.${path}`, member));
  const route = { kind: "route", span: "full" };
  // The rows fall into two groups: models and pages to which no trip layout applies, and ready
  // blueprints whose layout breaks a rule. A broken layout isn't replaced by the built-in one: an
  // empty widget list gives null, whereas a missing presentation gives the default.
  it.each<[string, ZolModel | null, ContentPage]>([
    ["while the model is read", null, pageOf()],
    ["with a blueprint that doesn't fit", incompatible, pageOf()],
    [
      "for records that the blueprint has no page for",
      withBlueprint(changed(fixed, "pageTemplates.trip", undefined)),
      pageOf(),
    ],
    ["for a template", travelModel(), pageOf(trip, { isTemplate: true })],
    ["for a page without a record", travelModel(), pageOf(trip, { recordBinding: null })],
    ["for a record of another workspace", travelModel(), pageOf({ ...trip, workspaceId: "other" })],
    ["for a client", travelModel(), pageOf(client)],
    ["in a workspace that is no travel practice", recordModel([entityOf("trip")]), pageOf()],
    ["without any widget", laidOut("widgets", []), pageOf()],
    ["with a widget twice", laidOut("widgets", [route, route]), pageOf()],
    ["with an unknown widget", laidOut("widgets.0.kind", "weather"), pageOf()],
    ["with an unknown width", laidOut("widgets.0.span", "half"), pageOf()],
    ["with more in it than there should be", laidOut("widgets.0.title", "Route"), pageOf()],
  ])("is that of any page %s", (_case, model, page) => {
    expect(tripPagePresentation(model, page)).toBeNull();
  });

  it("has every widget once where it is built in, and belongs to who asked", () => {
    const layout = defaultTripPagePresentation();
    // Both lists are sorted, so the order of the widgets is free, while a missing or repeated kind
    // still fails.
    expect(layout.widgets.map(({ kind }) => kind).toSorted()).toEqual([...TRIP_PAGE_WIDGETS].toSorted());
    // The caller's copy is shortened on purpose. If the function handed out one shared array, the
    // next call would come back one widget short.
    layout.widgets.pop();
    expect(defaultTripPagePresentation().widgets).toHaveLength(TRIP_PAGE_WIDGETS.length);
  });
});

describe("a profile", () => {
  const text = { type: "text", label: "A" };
  const fields = Object.fromEntries(
    ["name", "notes", "kind", "city", "a", "b", "c", "d", "e", "f", "g"].map((key) => [key, text]),
  );
  // The first entity of the travel model is reused with its title, fields and profile replaced.
  // Entries of `more` override the common text fields, and leaving out the profile leads to the
  // built-in one.
  const profileOf = (profile?: object, more: object = {}) => {
    const model = travelModel();
    const entity = { ...model.entities[0]!, titleField: "name", fields: { ...fields, ...more }, profile };
    return recordProfile(model, entity as typeof entity & { profile: undefined });
  };

  it("has the first eight fields that the entity has, each once and never its title", () => {
    // Dropping the title "name", the second "a" and the undeclared "gone" leaves a, b, c, d, e, f,
    // g, kind and city. The cut to eight comes after that and removes city; cutting first would
    // leave just five. The summary field is missing from the result too, since it names the title.
    const metaFields = ["name", "a", "a", "b", "gone", "c", "d", "e", "f", "g", "kind", "city"];
    expect(profileOf({ summaryField: "name", metaFields, detailFields: [] })).toEqual({
      metaFields: ["a", "b", "c", "d", "e", "f", "g", "kind"],
      detailFields: [],
    });
  });

  it("is built in for clients, with an introduction only where that is a text", () => {
    const profile = { metaFields: ["kind", "city"], detailFields: [] };
    expect(profileOf()).toEqual({ summaryField: "notes", ...profile });
    // With notes as a number, the built-in profile loses its summary field but keeps its meta
    // fields.
    expect(profileOf(undefined, { notes: { type: "number", label: "N" } })).toEqual(profile);
  });

  it("decides whether a page is private writing; until the model is known, its template does", () => {
    // Such a page has no record to go by, so the last part of its template id is what tells a
    // person's page from a trip's.
    const fromTemplate = (name: string) =>
      ({ recordBinding: null, source: { kind: "template", id: `builtin-travel/1/${name}` } }) as never;
    expect(isProfilePage(travelModel(), pageOf(client))).toBe(true);
    // Being bound to a client isn't enough: a page laid out as a collection is no profile.
    expect(isProfilePage(travelModel(), pageOf(client, { layout: "collection" }))).toBe(false);
    // A model whose blueprint doesn't fit is known, so the answer is a plain no and not a guess
    // from the template.
    expect(isProfilePage(incompatible, pageOf(client))).toBe(false);
    expect(isProfilePage(travelModel(), pageOf())).toBe(false);
    expect([fromTemplate("person"), fromTemplate("trip")].map((page) => isProfilePage(null, page))).toEqual([
      true,
      false,
    ]);
  });

  it("is that of the first person whom a relationship names in this workspace", () => {
    const person = (id: string, fields = {}) => ({
      reference: { ...recordReference("traveler", id), ...fields },
      title: id,
    });
    // The record that holds the references is a participant unless a case says otherwise. The cast
    // lets a case leave out the rest of the record.
    const link = (references: object, entity = "participant") =>
      relationshipProfile(travelModel(), { reference: recordReference(entity, "1"), references } as never);
    const trip_id = { reference: trip, title: "Lisbon" };
    // The trip comes first among the references but is no person, so the search goes on to the
    // traveler.
    expect(link({ trip_id, traveler_id: person("Ada") })?.title).toBe("Ada");
    expect(link({ traveler_id: person("Ada", { workspaceId: "other" }) })).toBeUndefined();
    // The same person under a field name that the model doesn't expect is not found; the key
    // counts, not just the kind of record it points to.
    expect(link({ guide_id: person("Ada") })).toBeUndefined();
    expect(link({ traveler_id: person("Ada") }, "trip")).toBeUndefined();
  });
});
