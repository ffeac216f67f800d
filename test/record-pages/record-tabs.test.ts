/*
 * Checks how a record's entity, its model and its references decide what its page offers.
 * `recordSubject` combines a model and a record into a subject, and the other functions work from
 * that: `recordTabs` lists the tabs, `recordPanel` picks the content for one of them, and
 * `subjectTabLabel` names it. `recordViewGroups` takes the finished list of tabs with a kind and
 * gathers them for display. The models at the top are shared by the tables and are not changed by
 * the tests.
 */
import { recordPanel } from "@renderer/record-pages/record-panel-rows";
import { recordSubject } from "@renderer/record-pages/record-subject";
import { type RecordTab, recordTabs, subjectTabLabel } from "@renderer/record-pages/record-tabs";
import { recordViewGroups } from "@renderer/record-pages/record-view-groups";
import { t } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { entityOf, recordModel, travelModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

/**
 * The assertion is needed because `recordSubject` may return nothing. The entity named here should
 * therefore be one that the model has.
 */
function subjectOf(entity: string, model: ZolModel, references: ZolRecord["references"] = {}) {
  const record = tripRecord({ reference: recordReference(entity, "1"), references });
  return recordSubject(model, record)!;
}

const plain = travelModel();
/**
 * The new entities are added to those of the plain travel model, as a list of new ones alone would
 * replace trips, clients and people.
 */
const withEntities = (...keys: string[]): Partial<ZolModel> => ({
  entities: [...plain.entities, ...keys.map((key) => entityOf(key))],
});
/**
 * With these settings a trip goes from 6 tabs to 14, and a client gains billing.
 */
const operations = travelModel({ travelOperations: 1, workspaceCommands: true, ...withEntities("trip_leg") });
/**
 * The query runs in the context of a client. Together with the `fee` entity it puts a fees tab on
 * the client's page, without the operations of the model above.
 */
const feeQuery = { id: "client:related:fees", label: "Fees", entity: "fee", contextEntity: "client" };
const withFees = travelModel({ ...withEntities("fee"), queries: [...plain.queries, feeQuery] });
/**
 * This capability takes people, itinerary and bookings off a trip, and people off a client, but
 * leaves the client's trips. The cast allows a blueprint with no more than the parts given here.
 */
const advisorCore = travelModel({
  blueprint: {
    status: "ready",
    effective: {
      experience: { kind: "travel", navigation: [] },
      capabilities: ["advisor-editable-trip-core"],
      profiles: {},
      pageTemplates: {},
    },
  } as unknown as ZolModel["blueprint"],
});
/**
 * A booking that belongs to a trip keeps three tabs even in the model with operations, so the
 * trip's tabs don't pass to its parts.
 */
const parentTrip = { trip_id: { reference: recordReference("trip", "9"), title: "Lisbon" } };

test.each<[what: string, subject: ReturnType<typeof subjectOf>, tabs: string]>([
  ["a trip", subjectOf("trip", plain), "overview people itinerary bookings notes files"],
  [
    "a trip with operations",
    subjectOf("trip", operations),
    "overview people itinerary bookings fees money payments invoices budget time decisions travel-pack notes files",
  ],
  ["a trip kept elsewhere", subjectOf("trip", advisorCore), "overview notes files"],
  ["a client kept elsewhere", subjectOf("client", advisorCore), "overview trips notes files"],
  ["a client", subjectOf("client", plain), "overview trips people notes files"],
  ["a client with operations", subjectOf("client", operations), "overview trips people billing notes files"],
  ["a client with fees", subjectOf("client", withFees), "overview trips people fees notes files"],
  ["a person", subjectOf("traveler", plain), "overview trips notes files"],
  ["a booking", subjectOf("trip_item", operations, parentTrip), "overview notes files"],
  ["a file", subjectOf("file", travelModel(withEntities("file"))), "overview notes"],
  ["any record", subjectOf("project", recordModel([entityOf("project")])), "overview notes files"],
])("the tabs of %s", (_, subject, tabs) => {
  // Joined into one string, a tab that is missing, added or out of place fails the row.
  expect(recordTabs(subject).join(" ")).toBe(tabs);
});

// One tab can lead to different panels. An itinerary is plain, part of the trip's operations or a
// plan, depending on the model, and people or trips depend on whose page it is. Payments on a
// plain trip, which has no such tab, fall back to the overview.
test.each<[tab: RecordTab, subject: ReturnType<typeof subjectOf>, panel: string]>([
  ["itinerary", subjectOf("trip", plain), "itinerary"],
  ["itinerary", subjectOf("trip", operations), "trip-operations"],
  ["itinerary", subjectOf("trip", travelModel({ travelPlanning: 3 })), "plan"],
  ["bookings", subjectOf("trip", plain), "bookings"],
  ["bookings", subjectOf("trip", operations), "trip-operations"],
  ["payments", subjectOf("trip", operations), "money"],
  ["payments", subjectOf("trip", plain), "overview"],
  ["fees", subjectOf("trip", operations), "trip-fees"],
  ["fees", subjectOf("client", withFees), "client-fees"],
  ["people", subjectOf("client", plain), "client-people"],
  ["people", subjectOf("trip", plain), "trip-people"],
  ["trips", subjectOf("client", plain), "client-trips"],
  ["trips", subjectOf("traveler", plain), "person-trips"],
  ["overview", subjectOf("traveler", plain), "person-overview"],
  ["overview", subjectOf("client", plain), "overview"],
  ["notes", subjectOf("traveler", plain), "notes"],
])("the tab %s shows what fits the record", (tab, subject, panel) => {
  expect(recordPanel(subject, tab)).toBe(panel);
});

test("the tabs of trips and clients are gathered, in an order of their own", () => {
  // The kind is passed separately from the tabs, so the groups of a client can be checked with a
  // list written by hand.
  const groups = (tabs: RecordTab[], kind: "trip" | "client" | "other") =>
    recordViewGroups(tabs, kind).map(({ id, tabs }) => `${id}: ${tabs.join(" ")}`);
  // The order inside a group is not that of the tabs. `recordTabs` gives fees before money and the
  // travel pack before notes and files; here money leads its group and the travel pack comes last
  // in its own.
  expect(groups(recordTabs(subjectOf("trip", operations)), "trip")).toEqual([
    "overview: overview",
    "plan: itinerary bookings decisions",
    "people: people",
    "finance: money fees payments invoices budget time",
    "documents: notes files travel-pack",
  ]);
  // Time belongs to the finances of a trip, but for a client it stands as a group by itself.
  expect(groups(["overview", "fees", "time"], "client")).toEqual([
    "overview: overview",
    "finance: fees",
    "time: time",
  ]);
  // For other records nothing is gathered: notes and files, which share a group on a trip, become
  // one group each.
  expect(groups(["overview", "notes", "files"], "other")).toEqual([
    "overview: overview",
    "notes: notes",
    "files: files",
  ]);
});

test("trips and people have words of their own for some tabs", () => {
  const label = (entity: string, tab: RecordTab, model = plain) =>
    subjectTabLabel(subjectOf(entity, model), tab, t);
  expect(label("trip", "itinerary")).toBe("Itinerary");
  // The same planning setting that leads the itinerary tab to the plan panel also changes its
  // name.
  expect(label("trip", "itinerary", travelModel({ travelPlanning: 3 }))).toBe("Plan");
  expect(label("trip", "people")).toBe("Travelers & team");
  expect(label("client", "people")).toBe("People");
  expect(label("traveler", "overview")).toBe("Profile");
});

test("a relationship leads to its first person of this workspace", () => {
  const person = { reference: recordReference("traveler", "ana"), title: "Ana" };
  const stranger = { reference: { ...person.reference, workspaceId: "another" }, title: "Stranger" };
  const client = { reference: recordReference("client", "1"), title: "Okafor" };
  // The client comes first among the references but is no person, so it is passed over. `toBe`
  // asks for the very same object, not an equal copy.
  expect(subjectOf("client_person", plain, { client_id: client, person_id: person }).person).toBe(person);
  // The stranger has the same record id as Ana, and only the workspace differs. Comparing ids
  // alone would lead to the wrong person.
  expect(subjectOf("client_person", plain, { person_id: stranger }).person).toBeUndefined();
  // A trip with the very same reference has no such person: the entity of the record has to be a
  // relationship.
  expect(subjectOf("trip", plain, { person_id: person }).person).toBeUndefined();
});
