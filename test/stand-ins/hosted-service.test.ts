import { readFileSync } from "node:fs";
import { createSecureCodec } from "@main/hosted/secure-codec";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { sha256 } from "@main/util/digest";
import type { OperationInput, TripOperationState } from "@shared/records/zol-operations";
import { createFakeShell } from "@test/support/fake-shell";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const codec = createSecureCodec(createFakeShell().secrets, () => new Error("storage"));

/** The product's own client, signed in: it checks every reply with its own rules. */
async function connect(options?: Parameters<typeof startHostedService>[0]) {
  const service = await startHostedService(options);
  const { hosted, directory } = openConnections();
  await signIn(hosted, service, "ws");
  const records = createZolReadService({ directory, codec, hosted, changed() {}, schemaChanged() {} });
  return { service, hosted, records, model: await records.model("ws") };
}

test.each(["travel", "travel-plan3", "plain", "generic", "family"] as const)(
  "The product accepts the model of the profile %s and every list of it",
  async (profile) => {
    const { records, model } = await connect({ profile });
    for (const { id: queryId, contextEntity } of model.queries) {
      if (!contextEntity) await records.query("ws", { queryId, modelDigest: model.modelDigest });
    }
  },
);

test("A write is carried out once, also when its reply is lost and the service killed in between", async () => {
  const { service, records, model } = await connect();
  const request = {
    requestId: "request-1",
    entity: "client",
    modelDigest: model.modelDigest,
    values: { name: "Novak" },
  };
  await service.fault({ path: "/create", mode: "drop-after" });
  await expect(records.create("ws", request)).rejects.toMatchObject({ code: "offline", definitive: false });
  await service.restart();

  expect((await records.create("ws", request)).record.title).toBe("Novak");
  const other = records.create("ws", { ...request, values: { name: "Somebody else" } });
  await expect(other).rejects.toMatchObject({ code: "conflict", definitive: true });
  const { records: stored } = await service.state();
  expect(stored.filter(({ values }) => values.name === "Novak")).toHaveLength(1);
});

test("A refused write leaves nothing, and the same request may be sent again", async () => {
  const { service, records, model } = await connect();
  const request = {
    requestId: "request-1",
    entity: "client",
    modelDigest: model.modelDigest,
    values: { name: "Novak" },
  };
  await service.fault({ path: "/create", mode: "refuse", status: 500 });
  await expect(records.create("ws", request)).rejects.toMatchObject({ definitive: false });
  const nameless = records.create("ws", { ...request, values: { city: "Porto" } });
  await expect(nameless).rejects.toMatchObject({ code: "invalid", definitive: true });
  expect((await records.create("ws", request)).record.title).toBe("Novak");
});

test("A trip goes from its first idea to a verified booking", async () => {
  const { service, records, model } = await connect();
  const { modelDigest, blueprint } = model;
  if (blueprint?.status !== "ready") throw new Error("no blueprint");
  const { key, version, digest, revision } = blueprint;
  const leg = {
    key: "leg",
    destinationId: "place-naples",
    start: "2030-05-01",
    end: "2030-05-08",
    notes: "",
  };
  const fee = {
    key: "fee",
    description: "Planning",
    kind: "planning",
    basis: "fixed" as const,
    amount: "200",
    rate: "",
    useDefault: false,
    estimatedHours: "",
    notes: "",
    installments: [{ key: "payment", label: "All of it", amount: "200", due: "2030-04-01" }],
  };
  const person = {
    key: "person",
    existingId: null,
    name: "Vera Novak",
    email: "vera@example.com",
    phone: "",
    role: "lead",
    involvement: "traveling",
    start: "",
    end: "",
    notes: "",
    scope: "selected" as const,
    legs: ["leg"],
    addToClient: true,
    clientRole: "parent",
    clientId: "client-okafor",
  };
  const idea = {
    key: "idea",
    name: "Boat trip",
    kind: "experience",
    leg: "leg",
    date: "2030-05-03",
    time: "10:00",
  };
  const { record } = await records.createFlow("ws", {
    requestId: "flow-1",
    entity: "trip",
    modelDigest,
    values: { name: "Spring", client_id: "client-okafor", start_date: "2030-05-01", end_date: "2030-05-08" },
    flowId: "trip",
    blueprint: { key, version, digest, revision },
    related: {},
    operations: { route: [leg], fees: [fee], people: [person], itinerary: [idea] },
  });
  expect(record.title).toContain("Okafor");

  const trip = { kind: "trip" as const, reference: record.reference };
  let state = (await records.operationRead("ws", trip)) as unknown as TripOperationState;
  let requests = 0;
  async function act(action: OperationInput["action"], values: Record<string, unknown>) {
    const input = {
      ...trip,
      requestId: `act-${++requests}`,
      modelDigest,
      revision: state.revision,
      action,
      values,
    };
    state = (await records.operation("ws", input)) as unknown as TripOperationState;
    return state.data.orders[0]!;
  }
  const [draft] = state.data.orders;
  expect(draft).toMatchObject({
    status: "draft",
    number: 0,
    changes: [{ title: "Boat trip", operation: "add" }],
  });

  const approved = await act("approve", {
    orderId: draft!.id,
    reviewDigest: draft!.approvalDigest,
    note: "",
  });
  expect([state.data.current, approved.status, approved.tasks.length]).toEqual([1, "approved", 1]);
  const task = { orderId: draft!.id, taskId: approved.tasks[0]!.id };
  await act("delivery", { ...task, outcome: "sent", reference: "By e-mail" });
  const confirmation = { ...task, date: "2030-05-03", time: "10:00", reference: "No. 12" };
  const late = act("evidence", {
    ...confirmation,
    time: "11:00",
    bookingRevision: state.observed.items[0]!.revision,
  });
  await expect(late).rejects.toMatchObject({ code: "invalid", definitive: true });
  await act("evidence", { ...confirmation, bookingRevision: state.observed.items[0]!.revision });
  expect(state.observed.items[0]).toMatchObject({ title: "Boat trip", status: "confirmed" });
  expect((await act("accept", task)).status).toBe("implemented");

  await service.record("trip_item", state.observed.items[0]!.id, { status: "cancelled" });
  const stale = records.operation("ws", {
    ...trip,
    requestId: "stale",
    modelDigest,
    revision: "1",
    action: "start-draft",
    values: {},
  });
  await expect(stale).rejects.toMatchObject({ code: "conflict" });
});

test("Prepared changes write nothing until they are applied, and then keep what they promised", async () => {
  const { service, records } = await connect();
  const reference = service.reference("client", "client-rivera");
  const set = await records.prepareRecordChanges("ws", [
    { kind: "record", id: "a", action: "create", entity: "traveler", values: { name: "Nina" } },
    {
      kind: "record",
      id: "b",
      action: "create",
      entity: "client_person",
      values: { client_id: "client-rivera" },
      links: { person_id: "a" },
    },
    { kind: "record", id: "c", action: "update", reference, values: { city: "Porto" } },
  ]);
  const selection = { id: set.id, digest: set.digest };
  expect((await records.record("ws", reference)).record.values.city).toBe("Lisbon");
  expect((await records.recordChanges("ws", "preflight", selection)).status).toBe("prepared");
  expect((await records.recordChanges("ws", "apply", selection)).status).toBe("applied");
  expect((await records.recordChanges("ws", "apply", selection)).status).toBe("applied");
  for (const { after } of set.effects) {
    expect((await records.record("ws", after.reference)).record.revision).toBe(after.revision);
  }

  const late = await records.prepareRecordChanges("ws", [
    { kind: "record", id: "a", action: "update", reference, values: { city: "Faro" } },
  ]);
  await service.record("client", "client-rivera", { city: "Braga" });
  const applied = records.recordChanges("ws", "apply", { id: late.id, digest: late.digest });
  await expect(applied).rejects.toMatchObject({ code: "conflict" });
});

test("A payment is recorded, applied to its charge and counted", async () => {
  const { service, records, model } = await connect();
  const scope = { kind: "travel-operations" as const, reference: service.reference("trip", "trip-japan") };
  let state = await records.operationRead("ws", scope);
  const operations = () => {
    if (state.kind !== "travel-operations") throw new Error("another state");
    return state.data.operations;
  };
  let requests = 0;
  async function act(action: OperationInput["action"], values: Record<string, unknown>) {
    const { modelDigest } = model;
    const input = {
      ...scope,
      requestId: `act-${++requests}`,
      modelDigest,
      revision: state.revision,
      action,
      values,
    };
    state = await records.operation("ws", input);
  }
  const amount = { amount_minor: 80_000, currency: "EUR" };
  const terms = {
    kind: "client_receipt",
    date: "2026-03-01",
    status: "confirmed",
    method: "Bank transfer",
    method_id: null,
  };
  const parties = { client_id: "client-rivera", trip_id: "trip-japan", payer: "Rivera", payee: "Agency" };
  await act("record-payment", {
    name: "Deposit",
    ...amount,
    ...terms,
    ...parties,
    source: "Bank",
    external_reference: "1",
  });
  const [payment] = operations().records.money_transaction!;
  const allocation = {
    transaction_id: payment!.id,
    obligation_id: "charge-ryokan",
    amount_minor: 80_000,
    invoice_id: null,
  };
  await act("allocate-payment", allocation);
  expect(operations().money).toMatchObject({
    obligations: [{ id: "charge-ryokan", paid_minor: 80_000, remaining_minor: 100_000 }],
    receipts: [{ unapplied_minor: 0 }],
    summaries: [{ currency: "EUR", travel_cost_minor: 180_000, client_funds_held_minor: 80_000 }],
  });
  await act("reverse-payment", {
    transaction_id: payment!.id,
    reason: "Bounced",
    external_reference: "2",
    date: "2026-03-02",
  });
  expect(operations().money).toMatchObject({ obligations: [{ paid_minor: 0 }], reversed_ids: [payment!.id] });
});

test("A document arrives in three steps, and the library knows the places it has", async () => {
  const { service, records, model } = await connect();
  const owner = service.reference("trip", "trip-japan");
  const { record } = await records.record("ws", owner);
  const bytes = Buffer.from("Train tickets");
  const document = await records.saveDocument("ws", {
    requestId: crypto.randomUUID(),
    modelDigest: model.modelDigest,
    name: "tickets.txt",
    originalName: "tickets.txt",
    mime: "text/plain",
    size: bytes.length,
    digest: sha256(bytes),
    category: "ticket",
    text: "Train tickets",
    owner,
    ownerRevision: record.revision,
    links: [],
    contentBase64: bytes.toString("base64"),
  });
  expect((await records.documents("ws", { search: "train", context: owner })).items).toMatchObject([
    { name: "tickets.txt" },
  ]);
  expect((await records.file("ws", document.reference)).bytes).toBe(bytes.toString("base64"));

  const kyoto = service.reference("place", "place-kyoto");
  const { content } = await records.library("ws", {
    reference: kyoto,
    query: { kind: "venue", search: " hana " },
  });
  const [entry] = content!.entries;
  const { content: profile } = await records.library("ws", {
    reference: kyoto,
    query: { kind: "venue", id: entry!.id },
  });
  expect(profile?.profile?.name).toBe("Ryokan Hana");
  expect((await records.destinationKnowledge("ws", { reference: kyoto })).state).toBe("fresh");
});

test("The local record service has the same records and says more exactly what was wrong", async () => {
  const service = await startHostedService();
  const records = createZolReadService({
    directory: tempDir("data"),
    codec,
    changed() {},
    schemaChanged() {},
  });
  await records.connect("ws", readFileSync(service.credentialFile, "utf8"));
  const { record } = await records.record("ws", service.reference("client", "client-rivera"));
  const older = records.edit("ws", {
    requestId: "edit-1",
    modelDigest: "older",
    reference: record.reference,
    revision: record.revision,
    action: "update",
    values: { city: "Porto" },
  });
  await expect(older).rejects.toMatchObject({ code: "model-changed", definitive: true });
});

test("Pages live in the product's own store, which answers refusals instead of failing the request", async () => {
  const { service, hosted } = await connect();
  const { binding, personal } = (await hosted.descriptor("ws"))!;
  const call = async (
    method: string,
    args: unknown[],
    write = false,
    { visibility, contentAuthorityId } = binding,
  ) => {
    const body = { requestId: crypto.randomUUID(), method, args, authorityId: contentAuthorityId };
    return hosted.contentRequest("ws", `/api/v1/oru/content/${visibility}/rpc/${method}`, body, write);
  };
  const page = { type: "create-page", id: "notes", parentId: null, title: "Notes", body: "", document: null };
  await call("command", [page], true);
  expect(await call("command", [{ ...page, title: "Others" }], true)).toMatchObject({ ok: false });
  const bytes = { $bytes: Buffer.from("Ferry at noon").toString("base64") };
  const intake = { name: "ferry.txt", originalName: "ferry.txt", mime: "text/plain", text: "Ferry at noon" };
  const filing = { ...intake, bytes, pageId: "notes", category: "other", reuse: false };
  await call("fileIntake", ["intake-1", filing], true);
  await service.restart();

  const value = {
    contentWorkspaceId: binding.contentAuthorityId,
    items: [{ name: "ferry.txt", indexState: "ready" }],
  };
  expect(await call("snapshot", [])).toMatchObject({ ok: true, value });
  expect(await call("searchFiles", ["noon"])).toMatchObject({ value: [expect.any(String)] });
  expect(await call("snapshot", [], false, personal!)).toMatchObject({ ok: true, value: { items: [] } });
  const foreign = { ...binding, contentAuthorityId: "another" };
  expect(await call("snapshot", [], false, foreign)).toEqual({ ok: false, error: "access-removed" });
});

test("A household has its own records and trips, and remembers each command", async () => {
  const { records } = await connect({ profile: "family" });
  const command = { format: "family-command/1" as const, requestId: "note-1", expectedRevision: 0 };
  const content = {
    fields: { notes: "Blue one" },
    accessClass: "shared",
    ownerActor: null,
    links: [],
    evidence: [],
  };
  const note = { kind: "note", title: "Spare key", ...content };
  const receipt = await records.familyOwnedCommand("ws", { ...command, type: "record.create", record: note });
  expect(await records.familyOwnedReceipt("ws", "note-1")).toMatchObject({
    auditId: receipt.auditId,
    replayed: true,
  });
  expect((await records.familyOwnedList("ws", { kind: "note" })).rows).toMatchObject([
    { title: "Spare key" },
  ]);

  const trip = await records.familyTravelTrip("ws", "trip-lake");
  const accept = { requestId: "trip-1", expectedRevision: trip.trip.revision, tripId: "trip-lake" };
  await records.familyTravelCommand("ws", { ...command, ...accept, type: "travel.trip.plan.accept" });
  expect((await records.familyTravelVersions("ws", "trip-lake")).rows).toHaveLength(1);
  expect((await records.familyTravelTrips("ws")).rows).toMatchObject([
    { hasDraft: false, acceptedVersion: 1 },
  ]);
  expect((await records.familyTravelPeople("ws")).rows).toHaveLength(2);
  expect((await records.familyCoverage("ws")).domains).not.toHaveLength(0);
  expect((await records.familyCashSnapshot("ws", "2026-02")).month).toBe("2026-02");
  expect((await records.familyOwnedModel("ws")).kinds).toContain("note");
});
