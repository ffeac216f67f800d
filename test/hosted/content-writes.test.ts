/*
 * Follows writes to a hosted service and the copies kept on disk for as long as no answer has
 * come. connected signs in and returns the helpers: succeed and fail set up one outcome each,
 * write sends, sent reads the service's log and stored lists the files that remain. An outcome has
 * to be set up before the write it is meant for. Opening connections again on the same directory
 * plays a restart.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, test } from "vitest";

const COMMAND = "/api/v1/oru/content/agency/rpc/command";
const DONE = { ok: true, value: "saved" };

async function connected() {
  const service = await startHostedService();
  const host = openConnections();
  await signIn(host.hosted, service);
  // Writes with the same title differ in nothing but the request id, so the log tells whether an
  // earlier id was used again.
  const write = (requestId: string, title = "Harbour", hosted = host.hosted) =>
    hosted.contentRequest("office", COMMAND, { requestId, method: "command", args: [{ title }] }, true);
  const succeed = () => service.fault({ mode: "refuse", path: COMMAND, status: 200, body: DONE });
  // The request still appears in the service's log, so dropped writes count in sent too.
  const fail = () => service.fault({ mode: "drop-before", path: COMMAND });
  /** The request ids of the writes that reached the service, oldest first. */
  const sent = async () =>
    (await service.log())
      .filter(({ path }) => path === COMMAND)
      .map(({ body }) => (body as { requestId: string }).requestId);
  const stored = () =>
    readdirSync(host.directory, { recursive: true, encoding: "utf8" }).filter((name) =>
      /^hosted-pending.*\.bin$/.test(name),
    );
  return { service, write, succeed, fail, sent, stored, ...host };
}

test("a write is kept until it has an answer, and repeated under its first id", async () => {
  const { write, succeed, fail, sent, stored, hosted, directory } = await connected();
  await fail();
  await expect(write("first")).rejects.toThrow("offline");
  expect(stored()).toHaveLength(1);
  // latin1 turns each byte into one character, so the title or the method would be found wherever
  // it stood in plain text.
  expect(readFileSync(join(directory, stored()[0]!), "latin1")).not.toMatch(/Harbour|command/);

  await succeed();
  await succeed();
  expect(await Promise.all([write("second"), write("third")])).toEqual([DONE, DONE]);
  // Both later writes equal the one left over, so they go out under its id: one dropped attempt
  // and two answered.
  expect(await sent()).toEqual(["first", "first", "first"]);
  expect(stored()).toEqual([]);

  await succeed();
  await write("fourth");
  // With nothing left over, an equal write counts as a new one and keeps its own id.
  expect((await sent()).at(-1)).toBe("fourth");
  expect(await hosted.pendingRequests("office")).toEqual([]);
});

test("two equal writes at the same moment are one", async () => {
  const { write, succeed, sent, stored } = await connected();
  await succeed();
  await succeed();
  await Promise.all([write("first"), write("second")]);
  // One shared id is what matters; which of the two it is, and whether one request or two went
  // out, is left open.
  expect(new Set(await sent()).size).toBe(1);
  expect(stored()).toEqual([]);
});

test("after a restart the user decides about an interrupted write", async () => {
  const { write, succeed, fail, sent, stored, directory, service } = await connected();
  await fail();
  await fail();
  await expect(write("first")).rejects.toThrow("offline");
  await expect(write("other", "Quay")).rejects.toThrow("offline");

  const { hosted } = openConnections(directory);
  // The new client finds an equal write left from before and leaves the choice to the user. The
  // log below shows that it sent nothing.
  await expect(write("second", "Harbour", hosted)).rejects.toThrow("resume-required");
  expect(await sent()).toEqual(["first", "other"]);
  const pending = await hosted.pendingRequests("office");
  expect(pending).toEqual([
    { id: expect.stringMatching(/^[0-9a-f]{64}$/), method: "command", createdAt: expect.any(Number) },
    expect.anything(),
  ]);

  // A new sign-in to the same workspace finds them again.
  await hosted.disconnect("office");
  // The kept write outlives the disconnect, but can't be sent until somebody signs in again.
  await expect(hosted.resumeRequest("office", pending[0]!.id)).rejects.toThrow("disconnected");
  await signIn(hosted, service);
  for (const { id } of await hosted.pendingRequests("office")) {
    await succeed();
    expect(await hosted.resumeRequest("office", id)).toEqual(DONE);
  }
  // Skips the two dropped attempts. The rest are sorted, as the order of resuming isn't part of
  // the check.
  expect((await sent()).slice(2).sort()).toEqual(["first", "other"]);
  expect(stored()).toEqual([]);
  // One character short, in capitals, and a path: each fails by its form, before any file is
  // looked for. The well-formed id after the loop fails with storage instead, since nothing is
  // kept under it.
  for (const key of ["a".repeat(63), "A".repeat(64), "../../../settings"]) {
    await expect(hosted.resumeRequest("office", key)).rejects.toThrow("invalid");
  }
  await expect(hosted.resumeRequest("office", "a".repeat(64))).rejects.toThrow("storage");
});

test("a workspace neither lists nor sends the writes of another", async () => {
  const { write, fail, service, hosted } = await connected();
  await signIn(hosted, service, "other", "other");
  await fail();
  await expect(write("first")).rejects.toThrow("offline");
  const [left] = await hosted.pendingRequests("office");
  expect(await hosted.pendingRequests("other")).toEqual([]);
  // The id exists, but under office, so this workspace gets the same answer as for an unknown one.
  await expect(hosted.resumeRequest("other", left!.id)).rejects.toThrow("storage");
  await expect(hosted.pendingRequests("nobody")).rejects.toThrow("disconnected");
});
