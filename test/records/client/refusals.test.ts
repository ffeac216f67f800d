/*
 * Checks how the record client sorts failures into codes and a definitive flag, using a connected
 * client and a local record server whose answers change from call to call. The first two tests let
 * the request reach the server and then spoil the reply or the connection. The last one makes
 * calls that the client must turn down by itself, before a request goes out.
 */
import { DIGEST, recordReference } from "@test/support/records/records";
import { expect, it } from "vitest";
import { connectClient, envelope, record } from "./record-server";

const input = { requestId: "request-1", entity: "trip", modelDigest: DIGEST, values: {} };
/**
 * Agrees with the input in request id, entity and workspace, so that a row below which changes one
 * of them is refused for that alone.
 */
const created = { ...envelope, requestId: "request-1", record: record("trip", "a") };
/**
 * That is 31,457,280 bytes. The test sends exactly this many and one more, to hold the limit from
 * both sides.
 */
const LARGEST_REPLY = 30 * 1024 * 1024;

/** The reply of that many bytes. */
const padded = (bytes: number) => JSON.stringify(created).padEnd(bytes);

// An error word becomes the code only if the client knows it: with a 422, "unsupported" is passed
// on while "anything" turns into "invalid". The 403 with an HTML page counts as "unavailable", not
// as "access-denied".
it("tells what settles a write from what leaves its outcome open", async () => {
  const { server, client } = await connectClient();
  const table = [
    [{ status: 400 }, "invalid", true],
    [{ status: 422, body: { error: "anything" } }, "invalid", true],
    [{ status: 422, body: { error: "unsupported" } }, "unsupported", true],
    [{ status: 422, body: { error: "review-required" } }, "review-required", true],
    [{ status: 405 }, "unsupported", true],
    [{ status: 409, body: "no JSON" }, "conflict", true],
    [{ status: 409, body: { error: "model-changed" } }, "model-changed", true],
    [{ status: 409, body: { error: "referenced-record" } }, "referenced-record", true],
    [{ status: 403 }, "access-denied", false],
    [{ status: 403, type: "text/html", body: "<h1>Forbidden</h1>" }, "unavailable", false],
    [{ status: 404 }, "unavailable", false],
    [{ status: 408 }, "unavailable", false],
    [{ status: 425 }, "unavailable", false],
    [{ status: 429 }, "unavailable", false],
    [{ status: 500 }, "unavailable", false],
    // From here on the service has said yes.
    [{ status: 204 }, "unavailable", false],
    [{ body: "" }, "invalid", false],
    [{ body: "{" }, "invalid", false],
    [{ body: padded(LARGEST_REPLY + 1) }, "invalid", false],
    [{ body: "null" }, "model-changed", false],
    [{ body: { ...created, workspaceId: "another" } }, "model-changed", false],
    [{ body: { ...created, requestId: "another" } }, "invalid", false],
    [{ body: { ...created, record: record("claim", "a") } }, "invalid", false],
  ] as const;
  for (const [answer, code, definitive] of table) {
    server.answers["/create"] = answer;
    // One body is longer than 30 MB, so the label is cut to keep a failure readable.
    const row = JSON.stringify(answer).slice(0, 200);
    await expect(client.create("w", input), row).rejects.toMatchObject({ code, definitive });
  }
  // The padding is spaces after the JSON, which a parser skips, so length is all that sets this
  // reply apart from the refused one.
  server.answers["/create"] = { body: padded(LARGEST_REPLY) };
  await expect(client.create("w", input)).resolves.toEqual(created);
});

it("counts a lost connection as open, and follows no redirect with the token", async () => {
  const { server, client } = await connectClient();
  server.answers["/create"] = (_body, response) => {
    // The server sees that the response is destroyed and sends nothing, so the empty answer
    // returned here is never used.
    response.destroy();
    return {};
  };
  await expect(client.create("w", input)).rejects.toMatchObject({ code: "offline", definitive: false });
  server.answers["/create"] = (_body, response) => {
    response.setHeader("location", "/api/desktop/v1/elsewhere");
    // A 307 asks for the same method and body at the new address, so following it would send the
    // write a second time.
    return { status: 307 };
  };
  await expect(client.create("w", input)).rejects.toMatchObject({ code: "offline", definitive: false });
  expect(server.sent("/elsewhere")).toEqual([]);
});

it("refuses before sending what belongs to another workspace or kind of record", async () => {
  const { server, client } = await connectClient();
  // Taken after connecting, so that requests made for the connection don't count.
  const { length } = server.requests;
  const foreign = { ...recordReference("trip", "a"), workspaceId: "another" };
  const calls = [
    () => client.record("w", foreign),
    () => client.record("w", null),
    () => client.file("w", recordReference("trip", "a")),
    () => client.library("w", { reference: recordReference("trip", "a"), query: { kind: "venue" } }),
    () => client.operationRead("w", { kind: "trip", reference: foreign }),
    () => client.travelPlanSummary("w", recordReference("client", "a")),
    () => client.query("w", { queryId: "trip:all", modelDigest: DIGEST, search: "x".repeat(15_000) }),
    () => client.create("w", { ...input, more: 1 }),
  ];
  for (const call of calls)
    await expect(call()).rejects.toMatchObject({ code: "invalid", definitive: false });
  expect(server.requests).toHaveLength(length);
});
