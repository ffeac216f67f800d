/*
 * Runs the record client against a hosted service that the tests start, over a signed-in hosted
 * connection. Each test takes a new service, connection and client from openHosted, and some plant
 * a fault on the service before they call the client. Failed calls are judged by a code and a
 * definitive flag, which tells a write that was surely refused from one that may have been carried
 * out.
 */
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, it } from "vitest";
import { openClient } from "./record-server";

/**
 * The connection and the client share one data directory. Sign-in comes before the model is read,
 * and the digest of that model goes into the requests that newClient builds.
 */
async function openHosted() {
  const service = await startHostedService();
  const { hosted, directory } = openConnections();
  await signIn(hosted, service, "w");
  const client = openClient({ directory, hosted });
  const { modelDigest } = await client.model("w");
  /** Asks for a new client of the practice. */
  const newClient = (requestId: string) => ({
    requestId,
    entity: "client",
    modelDigest,
    values: { name: "Juno Example" },
  });
  return { service, hosted, client, newClient };
}

it("creates, reads and edits a record over the hosted connection", async () => {
  const { client, newClient } = await openHosted();
  const input = newClient("request-1");
  const { record } = await client.create("w", input);
  const query = { queryId: "client:all", modelDigest: input.modelDigest, search: "Juno" };
  await expect(client.query("w", query)).resolves.toMatchObject({ total: 1, rows: [record] });

  const { reference, revision } = record;
  const { modelDigest } = input;
  const edit = {
    requestId: "request-2",
    modelDigest,
    reference,
    revision,
    action: "update",
    values: { city: "Oslo" },
  };
  const edited = await client.edit("w", edit);
  await expect(client.record("w", reference)).resolves.toMatchObject({ record: edited.record });
  expect(edited.record.values.city).toBe("Oslo");
});

// The status alone doesn't decide: a bare 404 is definitive, but a 404 with the body "no route"
// isn't.
it("never counts a write that the service accepted as refused", async () => {
  const { service, client, newClient } = await openHosted();
  const refuse = (status: number) => ({ mode: "refuse", status }) as const;
  const table = [
    [refuse(400), "invalid", true],
    [refuse(404), "invalid", true],
    [refuse(422), "invalid", true],
    [refuse(409), "conflict", true],
    [refuse(408), "offline", false],
    [refuse(425), "offline", false],
    [refuse(429), "offline", false],
    [refuse(500), "offline", false],
    [{ ...refuse(404), body: { message: "no route" } }, "invalid", false],
    [{ mode: "page" }, "offline", false],
    [{ mode: "page", status: 409 }, "offline", false],
    [{ mode: "drop-before" }, "offline", false],
    [{ mode: "drop-after" }, "offline", false],
    [{ mode: "garbage" }, "offline", false],
    [{ mode: "foreign" }, "model-changed", false],
    [{ mode: "empty" }, "offline", false],
    [refuse(403), "access-denied", false],
  ] as const;
  for (const [index, [fault, code, definitive]] of table.entries()) {
    const input = newClient(`request-${index}`);
    // The fault meets the first create only, so the second one with the same request id gets
    // through.
    await service.fault({ path: "/create", ...fault });
    const row = JSON.stringify(fault);
    await expect(client.create("w", input), row).rejects.toMatchObject({ code, definitive });
    // The same request once more settles it, whether or not it was carried out before.
    await expect(client.create("w", input), row).resolves.toMatchObject({ requestId: input.requestId });
  }
  const { records } = await service.state();
  // There are 17 rows and each sends its request twice, so 34 creates must leave 17 records. Fewer
  // would mean a lost write, more a repeated one, as could happen after "drop-after".
  expect(records.filter(({ values }) => values.name === "Juno Example")).toHaveLength(table.length);
});

it("takes the refusal of a new token for no answer to the write that waits for it", async () => {
  const { service, client, newClient } = await openHosted();
  await service.fault({ path: "/create", mode: "refuse", status: 401 });
  // The 401 makes the client ask for a new token, and that request gets the 422. On the create
  // itself a 422 would be definitive, as in the table above.
  await service.fault({ path: "/api/v1/auth/device/refresh", mode: "refuse", status: 422 });
  const create = client.create("w", newClient("request-1"));
  await expect(create).rejects.toMatchObject({ code: "invalid", definitive: false });
});

it("has no use for a local credential while the workspace is hosted", async () => {
  const { service, hosted, client } = await openHosted();
  const identity = await client.connectionIdentity("w");
  expect(identity).toBe(await hosted.identity("w"));
  await expect(client.schema("w", "state", {})).rejects.toThrow("unsupported");
  const scope = await client.connectionScope("w");
  await hosted.disconnect("w");
  // Disconnecting keeps the identity but changes the scope.
  expect(await client.connectionIdentity("w")).toBe(identity);
  expect(await client.connectionScope("w")).not.toBe(scope);
  const { length } = await service.log();
  await expect(client.model("w")).rejects.toMatchObject({ code: "offline", definitive: false });
  // An unchanged log shows that the client failed without asking the service.
  expect(await service.log()).toHaveLength(length);
});
