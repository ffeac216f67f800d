/*
 * Checks which replies of the record server the client accepts, and what it sends for each kind of
 * call. Each test connects a new client, sets the server's answer for a route and makes the call;
 * a reply that doesn't fit the request is expected to fail as "invalid". The server's log of
 * requests shows what was really sent, and how often.
 */
import { DIGEST, recordReference } from "@test/support/records/records";
import { travelOperations } from "@test/support/records/travel-operations";
import { expect, it } from "vitest";
import { connectClient, envelope, model, record } from "./record-server";

const query = { operation: "record", queryId: "trip:all", modelDigest: DIGEST };
const rowsOf = (count: number) => Array.from({ length: count }, (_, n) => record("trip", `${n}`));

it("takes only rows that fit the query's own workspace and total", async () => {
  const { server, client } = await connectClient();
  const foreign = {
    ...record("trip", "a"),
    reference: { ...recordReference("trip", "a"), workspaceId: "another" },
  };
  // A page holds up to 100 rows, and the total may not be smaller than the rows sent: 100 rows
  // with a total of 99 fail. With 101 rows even a matching total doesn't help. The last row fails
  // because checkedAt is absent.
  const table = [
    [{ rows: rowsOf(100), total: 100, checkedAt: 1 }, true],
    [{ rows: rowsOf(100), total: 99, checkedAt: 1 }, false],
    [{ rows: rowsOf(101), total: 101, checkedAt: 1 }, false],
    [{ rows: [foreign], total: 1, checkedAt: 1 }, false],
    [{ rows: [], total: 0 }, false],
  ] as const;
  for (const [members, accepted] of table) {
    const reply = { ...envelope, ...members };
    server.answers["/read"] = { body: reply };
    const reading = client.query("w", query);
    if (accepted) await expect(reading).resolves.toEqual(reply);
    else await expect(reading).rejects.toThrow("invalid");
  }
  // The query above names the operation "record", but the client's own "query" must win over what
  // the caller passed.
  expect(server.sent("/read")[0]?.body).toMatchObject({ operation: "query" });
});

it("takes in years of an agency's time entries, and no other state of that length", async () => {
  const { server, client } = await connectClient();
  const notes = "x".repeat(300);
  // The notes alone come to 12,000 × 300 = 3.6 million characters, more than the brief below that
  // is refused.
  const entries = Array.from({ length: 12_000 }, (_, n) => ({ id: `${n}`, notes }));
  const { records } = travelOperations();
  const operations = travelOperations({ records: { ...records, time_entry: entries } });
  const read = (kind: string, reference: object | null, data: object) => {
    // The reply repeats the kind and reference that were asked for, so that only the size of the
    // data can decide.
    const reply = { ...envelope, kind, reference, revision: "1", canManageDefaults: true, data };
    server.answers["/workspace-read"] = { body: reply };
    return client.operationRead("w", { kind, reference });
  };
  await expect(read("travel-operations", null, { operations })).resolves.toMatchObject({ revision: "1" });
  const trip = recordReference("trip", "a");
  // 1,000 sections of 3,000 characters make 3 million, which is too long for a brief.
  const sections = Array.from({ length: 1_000 }, () => ({ label: "", text: notes.repeat(10) }));
  await expect(read("brief", trip, { sections })).rejects.toThrow("invalid");
  // Cuts the same array down to its first 500 sections, about 1.5 million characters, and the
  // brief passes.
  sections.splice(500);
  await expect(read("brief", trip, { sections })).resolves.toMatchObject({ revision: "1" });
});

it("sends a record command only where the model declares it, and then reads the records anew", async () => {
  const { server, client } = await connectClient();
  const command = {
    command: "relationship.correct",
    reference: recordReference("claim", "a"),
    expectedRevision: "0".repeat(64),
    requestId: "request-1",
    values: { statement: "So it is", status: "confirmed", review_note: "" },
  };
  const declare = (entity: string) => {
    server.answers["/model"] = { body: { ...model, commands: [{ id: command.command, entity }] } };
  };
  // With the command declared for trips only, one on a claim is denied before anything is sent.
  declare("trip");
  await expect(client.command("w", command)).rejects.toThrow("access-denied");
  expect(server.sent("/command")).toEqual([]);

  declare("claim");
  server.answers["/command"] = { body: { ...envelope, record: record("claim", "a") } };
  // Holding the answer keeps the first read open while the command runs. Had it ended before, the
  // second read would prove nothing about sharing an open one.
  const release = server.hold("/read", { body: { ...envelope, record: record("claim", "a") } });
  const before = client.record("w", command.reference);
  // The command may start only once the first read has reached the server, or that read wouldn't
  // be older than the command.
  await expect.poll(() => server.sent("/read").length).toBe(1);
  await client.command("w", command);
  // What was asked before may be older than the command, and answers only those who asked then.
  const after = client.record("w", command.reference);
  // A second request goes out while the first is still held, so the later caller wasn't given the
  // older answer.
  await expect.poll(() => server.sent("/read").length).toBe(2);
  release();
  await Promise.all([before, after]);
  // The connection is still the same, so that nothing open on the screen has to go.
  expect(client.changed).not.toHaveBeenCalled();
});

it("binds a change set to what was prepared", async () => {
  const { server, client } = await connectClient();
  const after = record("trip", "new");
  // The binding points at the very record that the effect creates, and the replies below each
  // break one such tie.
  const changes = {
    id: "changes-1",
    digest: "digest-1",
    principal: "ada",
    status: "prepared",
    effects: [{ after }],
    bindings: { trip: after.reference },
  };
  server.answers["/changes/prepare"] = { body: { ...envelope, ...changes } };
  await expect(client.prepareRecordChanges("w", [{}])).resolves.toMatchObject(changes);
  expect(server.sent("/changes/prepare")[0]?.body).toEqual({ modelDigest: DIGEST, operations: [{}] });

  // Now trip is bound to a record that isn't among the effects.
  server.answers["/changes/prepare"] = {
    body: { ...envelope, ...changes, bindings: { trip: recordReference("trip", "other") } },
  };
  await expect(client.prepareRecordChanges("w", [])).rejects.toThrow("invalid");

  // The reply bears "digest-2" although "digest-1" was to be applied, so it speaks of another set
  // of changes.
  server.answers["/changes/apply"] = { body: { ...envelope, ...changes, digest: "digest-2" } };
  await expect(client.recordChanges("w", "apply", changes)).rejects.toThrow("invalid");
});

it("passes on what the local server says of a schema action", async () => {
  const { server, client } = await connectClient();
  const digest = "0".repeat(64);
  const input = { id: "proposal", revision: 1, digest, reviewDigest: digest };
  // A known error word reaches the caller as it is. Other text, here one with a path of the
  // server's disk, is replaced by "invalid", and the anchored patterns make sure that nothing else
  // is in the message.
  server.answers["/schema/apply"] = { status: 409, body: { error: "schema-data-changed" } };
  await expect(client.schema("w", "apply", input)).rejects.toThrow(/^schema-data-changed$/);
  server.answers["/schema/apply"] = { status: 404, body: { error: "/home/ada: no such file" } };
  await expect(client.schema("w", "apply", input)).rejects.toThrow(/^invalid$/);
  expect(client.schemaChanged).not.toHaveBeenCalled();
});

it("reads the groceries, and changes them by commands", async () => {
  const { server, client } = await connectClient();
  const state = { format: 1, revision: 3, weeks: [] };
  const reply = { ...envelope, state, canWrite: true, canApprove: false, canImport: true };
  server.answers["/groceries"] = { body: reply };
  server.answers["/groceries/command"] = { body: reply };
  await expect(client.groceries("w")).resolves.toEqual(reply);
  expect(server.sent("/groceries")[0]?.method).toBe("GET");
  // Without a command the groceries are read by GET; with one, the command itself is the body of a
  // POST to a route of its own.
  await client.groceries("w", { type: "approve" });
  expect(server.sent("/groceries/command")[0]).toMatchObject({ method: "POST", body: { type: "approve" } });
});
