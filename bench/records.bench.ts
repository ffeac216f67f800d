/*
 * Measures what the records client adds to a bare request to the hosted service, for a read, an
 * empty search and a journaled write. Each case opens its own service and signs in twice: once for
 * the client, under the workspace "w", and once for the token of the plain requests. Both ways are
 * timed in turns and their medians compared, so the limits are ratios. The last case measures no
 * time but counts requests, to show that equal reads made at once share one.
 */
import { randomUUID } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { createZolOperationService } from "@main/records/journals/zol-operation-service";
import { createFakeShell } from "@test/support/fake-shell";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, it } from "vitest";
import { median, millisecondsOf } from "./timing";

const ROUNDS = 300;
const WARM_UP = 50;
const RECORDS = "/api/v1/oru/zol";

async function openRecords() {
  const service = await startHostedService();
  const { hosted, directory } = openConnections();
  await signIn(hosted, service, "w");
  const { secrets: codec } = createFakeShell();
  const client = createZolReadService({ directory, codec, hosted, changed() {}, schemaChanged() {} });
  const { records } = await service.state();
  // The trip must be among the records that the service starts with; its id gives the reference
  // for the reads and writes.
  const trip = records.find(({ entity }) => entity === "trip")!;
  return { service, client, directory, reference: service.reference("trip", trip.id) };
}

/** The median of each, taken in turns, so that both meet the same machine. */
async function compare(ours: () => Promise<unknown>, plain: () => Promise<unknown>) {
  // Each way runs 350 times, and its first 50 times are dropped, so connections and compiled code
  // are warm when the counted 300 begin. The calls never overlap, on which the writes below
  // depend.
  const times = { ours: [] as number[], plain: [] as number[] };
  for (let round = 0; round < WARM_UP + ROUNDS; round++) {
    times.ours.push(await millisecondsOf(ours));
    times.plain.push(await millisecondsOf(plain));
  }
  return { ours: median(times.ours.slice(WARM_UP)), plain: median(times.plain.slice(WARM_UP)) };
}

it("a record is read almost as fast as by a plain request", async () => {
  const { service, client, reference } = await openRecords();
  const token = await service.signIn();
  const { ours, plain } = await compare(
    () => client.record("w", reference),
    async () => (await service.send(`${RECORDS}/read`, { operation: "record", reference }, token)).json(),
  );
  console.info(`a record is read in ${ours.toFixed(2)} ms, by a plain request in ${plain.toFixed(2)} ms`);
  expect(ours).toBeLessThan(1.3 * plain);
});

it("a search that finds nothing is almost as fast as a plain request", async () => {
  const { service, client } = await openRecords();
  const token = await service.signIn();
  // Asked for before the timing, as the query has to name the digest of the model.
  const { modelDigest } = await client.model("w");
  const query = { queryId: "client:all", modelDigest, search: "nobody here" };
  const { ours, plain } = await compare(
    () => client.query("w", query),
    async () => (await service.send(`${RECORDS}/read`, { operation: "query", ...query }, token)).json(),
  );
  console.info(`nothing is found in ${ours.toFixed(2)} ms, by a plain request in ${plain.toFixed(2)} ms`);
  expect(ours).toBeLessThan(1.5 * plain);
});

it("a journaled write costs little more than a plain request and a flushed file", async () => {
  const { service, client, directory, reference } = await openRecords();
  const token = await service.signIn();
  const { modelDigest } = await client.model("w");
  const store = {} as WorkspaceContentStore;
  const journaled = createZolOperationService({ directory, client, storeOf: () => store, changed() {} });
  // Shared by both ways, which write to the same record in turn. Every reply sets it, and nextEdit
  // reads it only when called, so each edit names the revision that the other way has just left.
  let { revision } = (await client.record("w", reference)).record;
  const nextEdit = () => ({
    requestId: randomUUID(),
    modelDigest,
    reference,
    revision,
    action: "update",
    values: { route_summary: randomUUID() },
  });
  const { ours, plain } = await compare(
    async () => {
      ({ revision } = (await journaled.edit("w", nextEdit())).record);
    },
    async () => {
      const edit = nextEdit();
      // Named after the request, so each edit gets a file of its own, and flushed to the disk
      // before the request goes out.
      await writeFile(join(directory, edit.requestId), JSON.stringify(edit), { flush: true });
      const reply = await service.send(`${RECORDS}/edit`, edit, token);
      ({ revision } = (await reply.json()).record);
    },
  );
  console.info(
    `a journaled write takes ${ours.toFixed(2)} ms, a plain request and a flushed file ${plain.toFixed(2)} ms`,
  );
  expect(ours).toBeLessThan(1.8 * plain);
});

it("twenty equal reads send one request", async () => {
  const { service, client, reference } = await openRecords();
  // The sign-in and the lookup of the trip have filled the log already, so it has a last entry,
  // from whose number the second look goes on.
  const before = await service.log();
  // All twenty are started before the first reply can come. Awaited one by one, they would have no
  // request under way to share.
  await Promise.all(Array.from({ length: 20 }, () => client.record("w", reference)));
  const asked = await service.log(before.at(-1)!.n);
  expect(asked.filter(({ path }) => path === `${RECORDS}/read`)).toHaveLength(1);
});
