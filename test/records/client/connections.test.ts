import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { DIGEST, recordReference } from "@test/support/records/records";
import { expect, it } from "vitest";
import { connectClient, envelope, model, openClient, record, startRecordServer } from "./record-server";

const rows = { body: { ...envelope, rows: [], total: 0, checkedAt: 1 } };
const query = { queryId: "trip:all", modelDigest: DIGEST, filters: { a: 1, b: 2 } };

it("keeps the credential of a local server encrypted and for its owner alone", async () => {
  const { client } = await connectClient();
  const folder = join(client.directory, "zol-connections");
  const [name] = readdirSync(folder);
  expect(name).toMatch(/^[0-9a-f]{64}\.bin$/);
  expect(readFileSync(join(folder, name!), "latin1")).not.toContain("secret-token");
  expect(statSync(join(folder, name!)).mode & 0o777).toBe(0o600);
  expect(statSync(folder).mode & 0o777).toBe(0o700);

  const restarted = openClient({ directory: client.directory });
  await expect(restarted.model("w")).resolves.toEqual(model);
  await restarted.disconnect("w");
  await expect(restarted.model("w")).rejects.toMatchObject({ code: "disconnected", definitive: false });
  expect(readdirSync(folder)).toEqual([]);
});

it("takes only the credential of a server on this machine", async () => {
  const { credential } = await startRecordServer();
  const given = JSON.parse(credential);
  const { connect } = openClient();
  const refused = [
    { url: "https://127.0.0.1:1/" },
    { url: "http://example.com/" },
    { url: "http://127.0.0.1.example.com/" },
    { url: "http://user@127.0.0.1:1/" },
    { url: "http://127.0.0.1:1/api" },
    { url: "http://127.0.0.1:1/?" },
    { url: "http://127.0.0.1:1/#a" },
    { token: "t".repeat(501) },
    { token: "" },
    { format: "zol-desktop-grant/2" },
    { note: "one key too many" },
  ];
  for (const change of refused) {
    const source = JSON.stringify({ ...given, ...change });
    await expect(connect("w", source), source).rejects.toThrow("invalid");
  }
  await expect(connect("w", "{")).rejects.toThrow("invalid");
});

it("sends one request for equal reads that are on their way together, and keeps nothing", async () => {
  const { server, client } = await connectClient();
  const release = server.hold("/read", rows);
  const reads = Array.from({ length: 20 }, (_, n) => {
    // The order of the members makes no difference.
    const filters = n % 2 ? { a: 1, b: 2 } : { b: 2, a: 1 };
    return client.query("w", { ...query, filters });
  });
  await expect.poll(() => server.sent("/read").length).toBe(1);
  release();
  await Promise.all(reads);
  expect(server.sent("/read")).toHaveLength(1);
  await client.query("w", query);
  expect(server.sent("/read")).toHaveLength(2);
});

it("refuses an answer that crosses a change of the connection", async () => {
  const { server, client } = await connectClient();
  const release = server.hold("/read", rows);
  const before = client.query("w", query);
  const refused = expect(before).rejects.toMatchObject({ code: "disconnected", definitive: false });
  await expect.poll(() => server.sent("/read").length).toBe(1);
  const scope = await client.connectionScope("w");
  client.invalidate("w");
  expect(await client.connectionScope("w")).not.toBe(scope);
  const after = client.query("w", query);
  await expect.poll(() => server.sent("/read").length).toBe(2);
  release();
  await refused;
  await expect(after).resolves.toMatchObject({ total: 0 });
});

it("stores nothing for a connect that a disconnect has overtaken", async () => {
  const server = await startRecordServer();
  const client = openClient();
  const release = server.hold("/model", { body: model });
  const connecting = client.connect("w", server.credential);
  const refused = expect(connecting).rejects.toThrow("disconnected");
  await expect.poll(() => server.sent("/model").length).toBe(1);
  await client.disconnect("w");
  release();
  await refused;
  await expect(client.credential("w")).rejects.toThrow("disconnected");
});

it("tells the refusal of one request from the end of the connection", async () => {
  const { server, client } = await connectClient();
  const trip = recordReference("trip", "a");
  server.answers["/read"] = { status: 403 };
  await expect(client.record("w", trip)).rejects.toMatchObject({ code: "access-denied", definitive: false });
  expect(client.changed).not.toHaveBeenCalled();

  server.answers["/read"] = { status: 401 };
  const both = [client.record("w", trip), client.query("w", query)];
  for (const { status } of await Promise.allSettled(both)) expect(status).toBe("rejected");
  expect(client.changed).toHaveBeenCalledExactlyOnceWith("w");

  server.answers["/read"] = { body: { ...envelope, record: record("trip", "a") } };
  const { length } = server.requests;
  await expect(client.record("w", trip)).rejects.toThrow("access-denied");
  expect(server.requests).toHaveLength(length);
  await client.connect("w", server.credential);
  await expect(client.record("w", trip)).resolves.toMatchObject({ record: { title: "a" } });
});
