import { readFileSync } from "node:fs";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { sha256 } from "@main/util/digest";
import { type SchemaProposal, schemaSelection } from "@shared/records/schema-proposals";
import { openConnections } from "@test/support/hosted-connection";
import { connectRecords, plainCodec } from "@test/support/hosted-records";
import { startHostedService } from "@test/support/hosted-service";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

// A query only has to resolve: a list that the client cannot accept rejects and fails the test for
// that profile.
test.each(["travel", "travel-booked", "travel-plan3", "plain", "generic", "family"] as const)(
  "The product accepts the model of the profile %s and every list of it",
  async (profile) => {
    const { records, model } = await connectRecords({ profile });
    for (const { id: queryId, contextEntity } of model.queries) {
      // Lists that belong to a context record are passed over, since no such record is given here.
      if (!contextEntity) await records.query("ws", { queryId, modelDigest: model.modelDigest });
    }
  },
);

test("A write is carried out once, also when its reply is lost and the service killed in between", async () => {
  const { service, records, model } = await connectRecords();
  const request = {
    requestId: "request-1",
    entity: "client",
    modelDigest: model.modelDigest,
    values: { name: "Novak" },
  };
  // The fault strikes after the write is done, so the record exists although the client never
  // hears of it.
  await service.fault({ path: "/create", mode: "drop-after" });
  // Not definitive means that the client cannot know whether the write happened, and may send the
  // same request again.
  await expect(records.create("ws", request)).rejects.toMatchObject({ code: "offline", definitive: false });
  // The repeat below then succeeds only if the request id was remembered beyond the life of the
  // process.
  await service.restart();

  expect((await records.create("ws", request)).record.title).toBe("Novak");
  // The same request id with other values is no repeat but a contradiction. It is refused for
  // good, and nothing of it is stored.
  const other = records.create("ws", { ...request, values: { name: "Somebody else" } });
  await expect(other).rejects.toMatchObject({ code: "conflict", definitive: true });
  const { records: stored } = await service.state();
  expect(stored.filter(({ values }) => values.name === "Novak")).toHaveLength(1);
});

test("A refused write leaves nothing, and the same request may be sent again", async () => {
  const { service, records, model } = await connectRecords();
  const request = {
    requestId: "request-1",
    entity: "client",
    modelDigest: model.modelDigest,
    values: { name: "Novak" },
  };
  // Unlike the lost reply above, this fault refuses the request before anything is written.
  await service.fault({ path: "/create", mode: "refuse", status: 500 });
  await expect(records.create("ws", request)).rejects.toMatchObject({ definitive: false });
  // Uses the request id again with other values and no name. It must fail as invalid and not as a
  // conflict, which shows that the refused attempt did not claim the id. The valid request then
  // still goes through under it.
  const nameless = records.create("ws", { ...request, values: { city: "Porto" } });
  await expect(nameless).rejects.toMatchObject({ code: "invalid", definitive: true });
  expect((await records.create("ws", request)).record.title).toBe("Novak");
});

test("Prepared changes write nothing until they are applied, and then keep what they promised", async () => {
  const { service, records } = await connectRecords();
  const reference = service.reference("client", "client-rivera");
  // The ids a, b and c name changes within the set. The link of b points to a, a traveler that has
  // no record yet, so the service has to resolve it when the set is applied.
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
  // The digest goes along with the id, so what is applied is tied to the content that was
  // prepared.
  const selection = { id: set.id, digest: set.digest };
  // Still the old city: preparing has written nothing.
  expect((await records.record("ws", reference)).record.values.city).toBe("Lisbon");
  expect((await records.recordChanges("ws", "preflight", selection)).status).toBe("prepared");
  expect((await records.recordChanges("ws", "apply", selection)).status).toBe("applied");
  // Applying twice is allowed and reports the same status. The revisions checked below would
  // differ if the second call had written again.
  expect((await records.recordChanges("ws", "apply", selection)).status).toBe("applied");
  // Each effect announced the revision its record would have, before anything was written.
  for (const { after } of set.effects) {
    expect((await records.record("ws", after.reference)).record.revision).toBe(after.revision);
  }

  const late = await records.prepareRecordChanges("ws", [
    { kind: "record", id: "a", action: "update", reference, values: { city: "Faro" } },
  ]);
  // Changes the same client behind the back of the prepared set, so the revision it was built on
  // is out of date and applying it must fail.
  await service.record("client", "client-rivera", { city: "Braga" });
  const applied = records.recordChanges("ws", "apply", { id: late.id, digest: late.digest });
  await expect(applied).rejects.toMatchObject({ code: "conflict" });
});

test("A document arrives in three steps, and the library knows the places it has", async () => {
  const { service, records, model } = await connectRecords();
  const owner = service.reference("trip", "trip-japan");
  // Read first because saving a document needs the current revision of the record that owns it.
  const { record } = await records.record("ws", owner);
  const bytes = Buffer.from("Train tickets");
  // Size, digest and content all come from the same bytes, and have to agree.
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
  // The search is in lower case while the text says "Train", so case must not matter.
  expect((await records.documents("ws", { search: "train", context: owner })).items).toMatchObject([
    { name: "tickets.txt" },
  ]);
  // The file comes back in base64, byte for byte as it was sent.
  expect((await records.file("ws", document.reference)).bytes).toBe(bytes.toString("base64"));

  const kyoto = service.reference("place", "place-kyoto");
  // The padded, lower-case " hana " must still find "Ryokan Hana".
  const { content } = await records.library("ws", {
    reference: kyoto,
    query: { kind: "venue", search: " hana " },
  });
  const [entry] = content!.entries;
  // The list gives entries only; the full profile takes a second request with the id of one of
  // them.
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
    codec: plainCodec,
    // The client reports changes through these two callbacks. The test reads every result
    // directly, so they do nothing.
    changed() {},
    schemaChanged() {},
  });
  await records.connect("ws", readFileSync(service.credentialFile, "utf8"));
  const { record } = await records.record("ws", service.reference("client", "client-rivera"));
  // The revision is current and only the model digest is wrong, so the refusal must name the model
  // and not a conflict.
  const older = records.edit("ws", {
    requestId: "edit-1",
    modelDigest: "older",
    reference: record.reference,
    revision: record.revision,
    action: "update",
    values: { city: "Porto" },
  });
  await expect(older).rejects.toMatchObject({ code: "model-changed", definitive: true });

  // A schema change goes through prepare, review and apply. Each step passes on a selection made
  // from the reply before it, so the order cannot be changed. The backfill fills the new pet
  // entity from the names of the travelers.
  const proposal = await records.schema("ws", "prepare", {
    requestId: "proposal-1",
    baseVersion: 1,
    title: "Pets",
    rationale: "Some of them travel.",
    entities: [{ key: "pet", label: "Pet" }],
    fields: [{ entity: "pet", key: "name", label: "Name", type: "text" }],
    backfills: [{ sourceEntity: "traveler", targetEntity: "pet", fields: { name: { sourceField: "name" } } }],
  });
  const reviewed = await records.schema("ws", "review", schemaSelection(proposal as SchemaProposal));
  await records.schema("ws", "apply", schemaSelection(reviewed as SchemaProposal));
  // Built on version 1, the proposal becomes version 2 and is no longer among the drafts.
  expect(await records.schema("ws", "state", {})).toMatchObject({ current: { version: 2 }, drafts: [] });
  // The digest is read again because the applied proposal has changed the model, and a query must
  // name the current one.
  const { modelDigest } = await records.model("ws");
  expect(await records.query("ws", { queryId: "pet:all", modelDigest })).toMatchObject({ total: 4 });
});

test("Pages live in the product's own store, which answers refusals instead of failing the request", async () => {
  const { service, hosted } = await connectRecords();
  // The descriptor carries two bindings, the workspace's own and a personal one, each with its own
  // content store.
  const { binding, personal } = (await hosted.descriptor("ws"))!;
  // The method stands both in the path and in the body. The last parameter picks the store, so the
  // same call can be aimed at the personal one or at one that does not exist.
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
  // The id "notes" is taken, so this is refused. The promise still resolves, and the refusal is in
  // its `ok` field.
  expect(await call("command", [{ ...page, title: "Others" }], true)).toMatchObject({ ok: false });
  // JSON has no bytes, so they travel as base64 under a `$bytes` key.
  const bytes = { $bytes: Buffer.from("Ferry at noon").toString("base64") };
  const intake = { name: "ferry.txt", originalName: "ferry.txt", mime: "text/plain", text: "Ferry at noon" };
  const filing = { ...intake, bytes, pageId: "notes", category: "other", reuse: false };
  await call("fileIntake", ["intake-1", filing], true);
  // What is read below therefore comes from what the service has stored, not from its memory.
  await service.restart();

  const value = {
    contentWorkspaceId: binding.contentAuthorityId,
    items: [{ name: "ferry.txt", indexState: "ready" }],
  };
  expect(await call("snapshot", [])).toMatchObject({ ok: true, value });
  // "noon" occurs in the text but not in the file name, so the content itself must be searched.
  expect(await call("searchFiles", ["noon"])).toMatchObject({ value: [expect.any(String)] });
  // The personal store is a separate one, and must not show the file that was just filed.
  expect(await call("snapshot", [], false, personal!)).toMatchObject({ ok: true, value: { items: [] } });
  const foreign = { ...binding, contentAuthorityId: "another" };
  expect(await call("snapshot", [], false, foreign)).toEqual({ ok: false, error: "access-removed" });
});

test("A household has its own records and trips, and remembers each command", async () => {
  const { records } = await connectRecords({ profile: "family" });
  // Fields shared by the commands below. Revision 0 stands for a record that does not exist yet.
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
  // Asks by request id alone. The same audit id marked as replayed shows that the command was
  // remembered and not run again.
  expect(await records.familyOwnedReceipt("ws", "note-1")).toMatchObject({
    auditId: receipt.auditId,
    replayed: true,
  });
  expect((await records.familyOwnedList("ws", { kind: "note" })).rows).toContainEqual(
    expect.objectContaining({ title: "Spare key", revision: 1 }),
  );

  const trip = await records.familyTravelTrip("ws", "trip-lake");
  // Spread after `command` below, so its request id and revision replace the ones meant for the
  // note.
  const accept = { requestId: "trip-1", expectedRevision: trip.trip.revision, tripId: "trip-lake" };
  await records.familyTravelCommand("ws", { ...command, ...accept, type: "travel.trip.plan.accept" });
  // Accepting the plan turns the draft into version 1, which is why the trip has no draft any
  // more.
  expect((await records.familyTravelVersions("ws", "trip-lake")).rows).toHaveLength(1);
  expect((await records.familyTravelTrips("ws")).rows).toMatchObject([
    { hasDraft: false, acceptedVersion: 1 },
  ]);
  expect((await records.familyTravelPeople("ws")).rows).toHaveLength(2);
  expect((await records.familyCoverage("ws")).domains).not.toHaveLength(0);
  expect((await records.familyCashSnapshot("ws", "2026-02")).month).toBe("2026-02");
  expect((await records.familyOwnedModel("ws")).kinds).toContain("note");

  const { state } = await records.groceries("ws");
  // Expects the revision just read; carrying it out raises that revision by one.
  const order = { type: "initialize", start: "2026-03-03", expected: state.revision, requestId: "weeks-1" };
  expect((await records.groceries("ws", order)).state.weeks).toHaveLength(52);
  // Weeks start on Sunday: the start date 2026-03-03 is a Tuesday, so its week is that of
  // 2026-03-01. The revision is the one from before the weeks were set up, hence the conflict.
  const stale = { type: "accept-week", week: "2026-03-01", expected: state.revision, requestId: "accept-1" };
  await expect(records.groceries("ws", stale)).rejects.toMatchObject({ code: "conflict" });
  // The same order with the raised revision and a new request id goes through, and the first week
  // gets version 1.
  const accepted = await records.groceries("ws", {
    ...stale,
    expected: state.revision + 1,
    requestId: "accept-2",
  });
  expect(accepted.state.weeks[0]).toMatchObject({ versions: [{ number: 1 }] });
});

test("A person can answer in the browser, and nobody has to with --auto-approve", async () => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  const { userCode } = await hosted.start("ws", service.origin);
  // Posts a form as the browser would and returns the page as text.
  const post = async (path: string, fields: Record<string, string>) =>
    (await fetch(service.origin + path, { method: "POST", body: new URLSearchParams(fields) })).text();
  // The page has to name the access being asked for before the person decides.
  expect(await post("/dsh/connect", { userCode, intent: "sign-in" })).toContain("zol:write");
  await post("/dsh/decision", { userCode, decision: "denied" });
  // The denial reaches the client only when it polls, as an error and not as an empty reply.
  await expect(hosted.poll("ws")).rejects.toMatchObject({ code: "access-denied" });

  const eager = await startHostedService({ autoApprove: true });
  await hosted.start("ws", eager.origin);
  // Even with automatic approval the first poll finds the sign-in still pending.
  expect(await hosted.poll("ws")).toBeNull();
  // Asks repeatedly until the connection is there, since the approval comes a little later.
  await expect.poll(() => hosted.poll("ws")).toMatchObject({ availability: "connected" });
});
