/*
 * Sends read requests through a granted bridge and compares the reply bodies. The first test joins
 * a hosted records service with stubbed private sources and two registry workspaces, then reuses
 * references taken from the service's seeded records in the requests that follow. The second test
 * replaces the records client's `operationRead`, so what it checks is how a large state is cut
 * down before it reaches the reader. In both, the grant must exist before `send` can be used, and
 * a refusal comes back as an `error` value in the body, not as a thrown exception.
 */
import { readFileSync } from "node:fs";
import type { ReadServices } from "@main/agent-access/reads/read-binding";
import { createDestinationService } from "@main/records/trips/destination-service";
import { zolContentReference } from "@shared/content/workspace-references";
import type { OperationReply } from "@shared/records/record-replies";
import type { OperationState } from "@shared/records/zol-operations";
import { createPage } from "@test/support/content-store";
import { startHostedService } from "@test/support/hosted-service";
import { recordReference } from "@test/support/records/records";
import { travelOperations } from "@test/support/records/travel-operations";
import { tripOperationState } from "@test/support/records/trip-state";
import { expect, it, vi } from "vitest";
import { openBridge, send } from "./open-bridge";

it("reads records, places and documents of the workspace's model", async () => {
  const service = await startHostedService();
  // Starts empty because the destination service needs `records` and `registry`, which
  // `openBridge` returns only after it has been given this object. `Object.assign` below fills the
  // same object, so the bridge sees the methods; assigning a new object would leave it with the
  // empty one.
  const destinations = {} as ReadServices["destinations"];
  const { bridge, registry, records } = openBridge(
    { destinations },
    {
      // `passport` is declared further down, which works because the closure reads it when a
      // search runs, after the file is stored. The id "gone" belongs to no stored file, and the
      // documents reply below must list the passport alone.
      privateSearch: async () => [passport.id, "gone"],
      privateStore: async () => registry.get("Office"),
      // 400 characters, more than the 240 (120 times "P<") that the expected excerpt holds, so the
      // cut is visible.
      privateText: async () => "P<".repeat(200),
      // A failing source must not take the others down: the documents reply reports `pageError`
      // and still carries items and private files.
      pageFiles: async () => Promise.reject(new Error("offline")),
    },
  );
  const storeOf = (id: string) => registry.store(id);
  Object.assign(destinations, createDestinationService({ client: records, storeOf }));
  // The service's own credential file links the Trips workspace to it. This has to come before the
  // reads, which fetch their records through that connection.
  await records.connect("Trips", readFileSync(service.credentialFile, "utf8"));
  // Filed in Office although the grant is for Trips; `privateStore` above hands out the Office
  // store, so the file is found there.
  const passport = registry.get("Office").fileIntake("filed", {
    name: "Passport.pdf",
    originalName: "Passport.pdf",
    text: "",
    mime: "application/pdf",
    bytes: Buffer.from("%PDF-1.4"),
    pageId: "home",
    category: "other",
    reuse: false,
  });
  registry.get("Trips").command(createPage("plan"));

  const titles: string[] = [];
  // Gathers one line per reported read, such as "library" followed by the entry's name, which is
  // checked near the end.
  const grant = await bridge.grant("Trips", ({ operation, title }) => titles.push(`${operation} ${title}`));
  const read = async (body: object) => (await send(grant, { body })).body;
  const seeded = (await service.state()).records;
  // Takes the first seeded record of an entity. If the seed has none, the property access on
  // `undefined` throws here, before a request is sent.
  const named = (entity: string) =>
    service.reference(entity, seeded.find((each) => each.entity === entity)!.id);
  const [trip, place, file] = [named("trip"), named("place"), named("file")];

  const schema = await read({ operation: "schema" });
  // The query carries the digest from the schema reply, so the schema must be read first. With
  // `limit: 1` the reply has one row, while `total` still counts the three matches.
  const query = { queryId: "trip:all", modelDigest: schema.zol.modelDigest, limit: 1 };
  expect(await read({ operation: "query", query })).toMatchObject({ rows: [{}], total: 3 });
  expect(await read({ operation: "record", reference: trip })).toMatchObject({ record: { reference: trip } });
  expect(await read({ operation: "view", view: { kind: "trip", reference: trip } })).toMatchObject({
    kind: "trip",
  });
  expect(await read({ operation: "destination", reference: place })).toHaveProperty("sharedKnowledge");
  const library = { operation: "library", reference: place, query: { kind: "venue" } };
  // The list supplies a real id for the second read, which asks for that one entry; the entry's
  // name must then turn up among the titles.
  const [entry] = (await read(library)).knowledge.content.entries;
  await read({ ...library, query: { kind: "venue", id: entry.id } });
  expect(await read({ operation: "file", reference: file })).toMatchObject({ body: null, truncated: false });
  // Every source has its own error field, so `null` beside "unavailable" shows which one failed.
  expect(await read({ operation: "documents" })).toMatchObject({
    items: [{ reference: file }],
    remoteError: null,
    privateError: null,
    pageError: "unavailable",
    privateFiles: [{ name: "Passport.pdf", excerpt: "P<".repeat(120) }],
    nextOffset: null,
  });
  expect(await read({ operation: "documents", id: file.recordId })).toMatchObject({ nextOffset: null });
  expect(titles).toContain(`library ${entry.name}`);
  // The same trip in the form used for content links is refused: this operation wants the record
  // reference itself.
  expect(await read({ operation: "record", reference: zolContentReference(trip) })).toEqual({
    error: "invalid",
  });

  // Changes nothing but the workspace, so the refusals below can't come from a bad entity or
  // record id.
  const elsewhere = (reference: object) => ({ ...reference, workspaceId: "records-other" });
  const foreign = [
    { operation: "record", reference: elsewhere(trip) },
    { operation: "view", view: { kind: "trip", reference: elsewhere(trip) } },
    { operation: "destination", reference: elsewhere(place) },
    { ...library, reference: elsewhere(place) },
    { operation: "file", reference: elsewhere(file) },
  ];
  // The second argument of `expect` labels a failure with its operation, since the assertion is
  // shared by five requests.
  for (const body of foreign) expect(await read(body), body.operation).toEqual({ error: "invalid" });

  const skill = { operation: "skill", id: "travel-client-brief", version: "1.0.0" };
  expect(await read(skill)).toMatchObject({
    source: "application-reviewed-skill",
    body: expect.stringMatching(/^# /),
  });
  // The version must match: the same skill under another version is "unavailable", where a
  // malformed or foreign reference was "invalid".
  expect(await read({ ...skill, version: "0.9.0" })).toEqual({ error: "unavailable" });
});

it("tells of a long trip how it is planned now, and of an agency's money what is due next", async () => {
  const { bridge, records: client } = openBridge();
  const grant = await bridge.grant("Trips");
  const read = async (state: OperationState) => {
    // Spying again on a method that is already a spy returns that spy, so every call of `read`
    // simply swaps the state that the bridge receives.
    vi.spyOn(client, "operationRead").mockResolvedValue(state as OperationReply);
    const view = { kind: "trip", reference: recordReference("trip", "trip-1") };
    return (await send(grant, { body: { operation: "view", view } })).body;
  };

  const trip = tripOperationState();
  const { data, observed } = trip;
  const items = Array.from({ length: 40 }, (_, item) => ({ ...observed.items[0]!, id: `item-${item}` }));
  const train = { ...items[0]!, id: "train", title: "Train", time: "09:30" };
  // Four approved plans that share 40 items and differ in the train's time, which makes the
  // history long while the current plan differs in one place.
  const plan = (number: number, time: string) => ({
    number,
    kind: "approved" as const,
    createdAt: "",
    items: [...items, { ...train, time }],
  });
  const versions = [plan(1, "09:30"), plan(2, "09:40"), plan(3, "09:50"), plan(4, "10:00")];
  // A short trip passes through unchanged; the trimming below depends on size.
  expect(await read(trip)).toEqual(trip);
  const long = { ...data, current: 4, versions };
  // Of four plans only number 4, the current one, stays. The 40 observed items equal to that plan
  // drop out, and the train remains because it was observed at 09:30 but planned for 10:00.
  // `toEqual` ignores undefined properties, so `changes` may be absent from the first order.
  // `leftOut` tells the reader that something was removed.
  expect(await read({ ...trip, data: long, observed: { ...observed, items: [...items, train] } })).toEqual({
    ...trip,
    leftOut: expect.stringContaining("Earlier plans"),
    data: {
      ...long,
      versions: [versions[3]],
      orders: [{ ...data.orders[0], changes: undefined }, data.orders[1]],
    },
    observed: { ...observed, items: [{ id: "train", title: "Train", time: "09:30" }] },
  });

  const { records, money, ...others } = travelOperations();
  // Even charges have 0 remaining and odd ones 1, so 200 of 400 are still owed. Charge 399 is odd
  // and due a month before the rest, so it must move from last place to first.
  const obligations = Array.from({ length: 400 }, (_, charge) => ({
    ...money.obligations[0]!,
    id: `charge-${charge}`,
    remaining_minor: charge % 2,
    next_due: charge === 399 ? "2026-03-01" : "2026-04-01",
  }));
  // The same 400 rows appear twice, as a record table and under `money`, as input for the cut.
  const tables = { ...records, money_obligation: obligations };
  const operations = { ...others, records: tables, money: { ...money, obligations } };
  const { data: due } = await read({ ...trip, kind: "travel-operations", data: { operations } });
  expect(due.operations).toMatchObject({ records, money: { summaries: money.summaries } });
  expect(due.operations.money.obligations).toHaveLength(200);
  expect(due.operations.money.obligations[0].id).toBe("charge-399");
});
