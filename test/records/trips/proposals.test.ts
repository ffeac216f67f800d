import { createTripProposalService } from "@main/records/trips/trip-proposal-service";
import { openOperations } from "@test/support/hosted-records";
import { expect, test } from "vitest";
import { openOffice } from "./office";

const BOAT = { name: "Boat", kind: "transport", reason: "By sea" };

async function openTrip(tripId = "trip-japan") {
  const office = await openOffice();
  const reference = office.service.reference("trip", tripId);
  const { record } = await office.records.record("ws", reference);
  const recordPageId = office.store.provisionRecordPages(office.model, record);
  const plan = await openOperations(office, "trip", reference);
  const request = { reference, revision: plan.state().revision, requestId: "request-1" };
  const { create } = createTripProposalService(office.options);
  return { ...office, reference, recordPageId, plan, request, create };
}

test("A repeated request answers the page that it made, whatever became of plan and page", async () => {
  const { create, request, page, recordPageId, run, changed, plan } = await openTrip();
  const [id, again] = await Promise.all([create("ws", request), create("ws", request)]);
  expect(again).toBe(id);
  const { title, body, parentId, source, layout } = page(id!);
  expect({ title, parentId, source, layout }).toEqual({
    title: "Client proposal · Draft",
    parentId: recordPageId,
    source: { kind: "template", id: "builtin-travel/1/client-proposal" },
    layout: "document",
  });
  expect(body).toMatch(/^# Rivera family · Kyoto → Tokyo\n/);
  expect(body.match(/^### .*/gm)).toEqual([
    "### Ryokan Hana",
    "### Dinner by the river",
    "### Train to Tokyo",
  ]);

  const pack = { ...request, kind: "travel-pack" };
  const packId = await create("ws", pack);
  expect(packId).not.toBe(id);
  expect(page(packId)).toMatchObject({ title: "Travel pack · Version 1", parentId: recordPageId });
  const nextId = await create("ws", { ...request, requestId: "request-2" });
  expect(page(nextId)).toMatchObject({ title: "Client proposal · Draft (2)" });

  run({
    type: "save-page",
    id,
    expectedRevision: 1,
    title: "Mine",
    body: "Mine",
    blocks: [],
    document: null,
  });
  await plan.act("add-item", BOAT);
  changed.mockClear();
  expect(await create("ws", request)).toBe(id);
  expect(page(id!)).toMatchObject({ title: "Mine", body: "Mine", revision: 2 });
  expect(changed).not.toHaveBeenCalled();

  const expectedPages = [{ id: id!, revision: 2 }];
  run({ type: "trash-page", id: id!, expectedPages });
  await expect(create("ws", request)).rejects.toMatchObject({ code: "conflict" });
});

test("Only the plan that the user saw is written down", async () => {
  const { create, request, plan, records, store } = await openTrip();
  const { operationRead } = records;
  let reads = 0;
  records.operationRead = async (id, input) => {
    if (++reads === 2) await plan.act("add-item", BOAT);
    return operationRead(id, input);
  };
  const { revision } = store.snapshot();
  await expect(create("ws", request)).rejects.toMatchObject({ code: "conflict" });
  await expect(create("ws", request)).rejects.toMatchObject({ code: "conflict" });
  expect(store.snapshot().revision).toBe(revision);
});

test("A page needs a trip with a plan, and the trip's own page", async () => {
  const { create, request, service, page, run, recordPageId, plan } = await openTrip("trip-naples");
  const refused = [
    { ...request, requestId: "../up" },
    { ...request, revision: "latest" },
    { ...request, kind: "invoice" },
    { ...request, reference: service.reference("client", "client-rivera") },
    // Nobody approved this plan yet.
    { ...request, kind: "travel-pack" },
  ];
  for (const each of refused) await expect(create("ws", each)).rejects.toMatchObject({ code: "invalid" });

  const { revision } = await plan.act("remove-item", { itemId: "item-villa", reason: "No" });
  const empty = create("ws", { ...request, revision });
  await expect(empty).rejects.toMatchObject({ code: "invalid" });
  const restored = await plan.act("discard-change", { itemId: "item-villa" });

  const { revision: expectedRevision } = page(recordPageId);
  run({ type: "bind-record", id: recordPageId, expectedRevision, reference: null });
  const homeless = create("ws", { ...request, revision: restored.revision });
  await expect(homeless).rejects.toMatchObject({ code: "unavailable" });
});

test("No page is written into another store", async () => {
  const { create, request, records, switchStore, store } = await openTrip();
  const before = store.snapshot();
  const { record } = records;
  let other = before;
  records.record = async (id, input) => {
    const reply = await record(id, input);
    other = await switchStore().snapshot();
    return reply;
  };
  await expect(create("ws", request)).rejects.toMatchObject({ code: "disconnected" });
  expect(store.snapshot()).toEqual(before);
  expect(other.revision).toBe(1);
});
