/*
 * Checks what a traveler gets to see of a trip: the selection for a pack, its saved content, the
 * version of the plan and the trips behind a filed document. A selection starts as the usual one,
 * is changed by ticks and document kinds, and then goes two ways: composePack resolves it against
 * the source for showing, while sentSelection turns it into ids for the service. Content that was
 * saved is read back from text and checked before it is shown.
 */
import { findFiledTrips } from "@renderer/travel/intake-updates/filed-trips";
import {
  composePack,
  inServiceOrder,
  resumedSelection,
  savedTravelerContent,
  sentSelection,
  usualSelection,
  withDocument,
  withTick,
} from "@renderer/travel/pack/traveler-content";
import { selectedVersion } from "@renderer/travel/versions/plan-versions";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TravelPackSource } from "@shared/records/travel-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { expect, test } from "vitest";

const item = (id: string) => ({
  id,
  name: id,
  description: "",
  status: "confirmed" as const,
  date: null,
  time: null,
});

const source: TravelPackSource = {
  trip: { id: "trip", name: "Azores" },
  digest: "digest",
  approved_version: 2,
  items: ["ferry", "hotel", "walk"].map(item),
  contacts: [{ id: "mia", name: "Mia", email: null, phone: "1" }],
  documents: ["ticket.pdf", "terms.pdf"].map((id) => ({ id, name: id })),
};

test("a pack has the items by day and time, whatever order the service has them in", () => {
  const items = [
    { ...item("dinner"), date: "2027-06-12", time: "20:00" },
    { ...item("open") },
    { ...item("ferry"), date: "2027-06-12", time: "08:00" },
  ];
  const ordered = inServiceOrder({ ...source, items });
  // Days come before times, and an item without a date goes last: ferry at 08:00, dinner at 20:00,
  // then open.
  expect(usualSelection(ordered).items).toEqual(["ferry", "dinner", "open"]);
  const saved = {
    ...composePack({ ...source, items }, usualSelection(ordered)),
    format: "traveler-preview/1",
  };
  expect(savedTravelerContent(JSON.stringify(saved))?.items.map(({ id }) => id)).toEqual([
    "ferry",
    "dinner",
    "open",
  ]);
});

test("a pack shows its parts in the order of the plan, and sends them in the order of choosing", () => {
  const usual = usualSelection(source);
  // Unticking ferry and ticking it again puts it at the end of the chosen ids. Giving terms.pdf an
  // empty kind takes the document out again, so only ticket.pdf is left.
  const chosen = {
    ...usual,
    items: withTick(withTick(usual.items, "ferry", false), "ferry", true),
    // One of them has left the trip since.
    contacts: ["mia", "gone"],
    documents: withDocument(
      withDocument(withDocument(usual.documents, "terms.pdf", "voucher"), "ticket.pdf", "ticket"),
      "terms.pdf",
      "",
    ),
  };
  const { items, contacts, documents } = composePack(source, chosen);
  expect([items, contacts, documents].map((parts) => parts.map(({ id }) => id))).toEqual([
    ["ferry", "hotel", "walk"],
    ["mia"],
    ["ticket.pdf"],
  ]);
  // The contact that has left the trip is skipped in the composed pack but still sent, as
  // sentSelection gets no source to compare with.
  expect(sentSelection(chosen)).toEqual({
    item_ids: ["hotel", "walk", "ferry"],
    contact_ids: ["mia", "gone"],
    documents: [{ id: "ticket.pdf", kind: "ticket", reviewed_for_traveler: true }],
    practical_information: "",
  });
});

test("a pack goes on with what the advisor left out, and with what the trip has gained and lost since", () => {
  const usual = usualSelection(source);
  const kept = {
    ...usual,
    items: withTick(usual.items, "walk", false),
    contacts: ["mia", "gone"],
    documents: withDocument(usual.documents, "gone.pdf", "ticket"),
    practical: "Bring a coat.",
  };
  // The ferry has gone, the museum is new, and walk was unticked. Neither museum nor walk is among
  // the kept items, yet only museum may come back ticked, so the selection also has to tell what
  // there was to choose from.
  const changed = { ...source, items: ["hotel", "museum", "walk"].map(item) };
  expect(resumedSelection(kept, changed)).toMatchObject({
    items: ["hotel", "museum"],
    contacts: ["mia"],
    documents: [],
    practical: "Bring a coat.",
  });
});

test("a saved pack is shown only when every part of it can be", () => {
  const saved = { ...composePack(source, usualSelection(source)), format: "traveler-preview/1" };
  expect(savedTravelerContent(JSON.stringify(saved))?.items).toHaveLength(3);
  // Each copy has a single fault, in the format, the trip, an item, a contact, a document's name
  // or the practical information. One is enough for null, so a pack is not shown with a part
  // quietly left out.
  const broken = [
    { ...saved, format: "traveler-preview/2" },
    { ...saved, trip: undefined },
    { ...saved, items: [null] },
    { ...saved, contacts: ["Mia"] },
    { ...saved, documents: [{ id: "a", name: { text: "a" } }] },
    { ...saved, practical_information: [] },
  ];
  for (const content of broken) expect(savedTravelerContent(JSON.stringify(content))).toBeNull();
  // Text that isn't JSON gives null as well, and doesn't throw.
  expect(savedTravelerContent("{")).toBeNull();
});

test("a plan shows the chosen version while it is listed, then the approved one, then the newest", () => {
  const versions = [3, 2, 1].map((number) => ({
    number,
    kind: "approved" as const,
    createdAt: "",
    orderId: "order",
    itemCount: 0,
    changeCount: 0,
    approvedBy: "Ada",
    approvedAt: "",
    capacity: "staff_on_behalf" as const,
  }));
  const shown = (approvedVersion: number | null, chosen: number | null) =>
    selectedVersion({ versions, approvedVersion }, chosen)?.number;
  // Version 9 isn't listed, so the approved 2 is shown. Without an approved one it is 3, the first
  // in the list.
  expect([shown(2, 1), shown(2, 9), shown(null, 9)]).toEqual([1, 2, 3]);
  expect(selectedVersion({ versions: [], approvedVersion: null }, 1)).toBeUndefined();
});

test("a filed document leads to the trips of its records, each once, past those that can't be read", async () => {
  const at = (entity: string, recordId: string): ZolReference => ({
    authority: "zol",
    authorityId: "authority",
    workspaceId: "workspace",
    entity,
    recordId,
  });
  const place = (entity: string, recordId: string) => ({ reference: at(entity, recordId), title: recordId });
  const trips: Record<string, string> = { lodge: "peru", rail: "peru", hotel: "lisbon" };
  const read = async (reference: ZolReference): Promise<ZolRecord | null> => {
    // Bookings lead to a trip through trip_id. The client and the trips have none here, and a
    // record named secret is answered with null, as one that can't be read.
    const tripId = trips[reference.recordId];
    const references: ZolRecord["references"] = tripId ? { trip_id: place("trip", tripId) } : {};
    const record = { reference, title: "", revision: "1", values: {}, references };
    return reference.recordId === "secret" ? null : (record as ZolRecord);
  };
  const found = await findFiledTrips(
    {
      owner: place("client", "rivera"),
      links: [
        place("trip", "secret"),
        null,
        place("trip_item", "lodge"),
        place("trip_item", "rail"),
        place("trip", "peru"),
        place("trip_item", "hotel"),
      ],
    },
    read,
  );
  expect(found.trips.map(({ reference }) => reference.recordId)).toEqual(["peru", "lisbon"]);
  // Both lodge and rail are bookings of the first trip found; the first one linked is taken.
  expect(found.bookingId).toBe("lodge");
});
