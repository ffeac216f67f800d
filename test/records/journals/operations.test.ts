/*
 * Examines the journal behind edits: when a request is kept, when it is settled, and what lies on
 * disk meanwhile. A request whose answer is uncertain stays in a file of its own and can be
 * repeated under its id, while a clear refusal removes it. The tests provoke failures at the
 * service with fault, then compare the pending list, the journal files and the request log. Some
 * open the practice with a local connection, so that the test can connect and disconnect through
 * the client directly.
 */
import { readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { type HostedService, startHostedService } from "@test/support/hosted-service";
import { expect, test } from "vitest";
import { during } from "./interruptions";
import { openPractice, type Practice } from "./practice";
import { WRITES } from "./writes";

const { edit } = WRITES;

/**
 * Journals may lie in subdirectories, hence the recursive listing. The names come back relative to
 * the directory and are joined to it again.
 */
const journalsIn = ({ directory }: Practice) =>
  readdirSync(directory, { recursive: true, encoding: "utf8" })
    .filter((name) => name.startsWith("zol-operations") && name.endsWith(".json"))
    .map((name) => join(directory, name));

test("Five refusals settle a request, and no other failure does", async () => {
  const practice = await openPractice({ isLocal: true });
  const { service } = practice;
  const host = practice.start();
  // A row holds the status, the error in the body, the resulting code and how many requests stay
  // pending. The status alone does not decide: a 409 normally settles the request, but with
  // "referenced-record" it is kept.
  const table = [
    [400, "", "invalid", 0],
    [409, "", "conflict", 0],
    [409, "model-changed", "model-changed", 0],
    [422, "review-required", "review-required", 0],
    [405, "", "unsupported", 0],
    [409, "referenced-record", "referenced-record", 1],
    [503, "", "unavailable", 1],
  ] as const;
  for (const [index, [status, error, code, kept]] of table.entries()) {
    const input = await edit.input(practice, host, `request-${index}`);
    await service.fault({ path: edit.path, mode: "refuse", status, body: { error } });
    await expect(host.operations.edit("w", input), code).rejects.toMatchObject({ code });
    expect(await host.operations.pending("w"), code).toHaveLength(kept);
    // The change is announced once for settled and for kept requests alike.
    expect(host.changed, code).toHaveBeenCalledOnce();
    // A kept request is sent again and has to succeed, so that the next row starts with nothing
    // pending.
    if (kept) await host.operations.edit("w", input);
    // All rows share one host, so its calls are cleared to let the next row count from zero.
    host.changed.mockClear();
  }
});

test("An open request is kept for its owner alone, and its id takes no other content", async () => {
  const practice = await openPractice();
  const host = practice.start();
  const input = await edit.input(practice, host, "request-1");
  await practice.service.fault({ path: edit.path, mode: "drop-before" });
  await expect(host.operations.edit("w", input)).rejects.toThrow("offline");

  const [journal] = journalsIn(practice);
  // The mask removes the file type bits and leaves the permissions: read and write for the owner
  // on the file, and access for the owner alone on its directory.
  expect(statSync(journal!).mode & 0o777).toBe(0o600);
  expect(statSync(join(journal!, "..")).mode & 0o777).toBe(0o700);
  const before = readFileSync(journal!, "utf8");
  // The id is already taken by the first content. The conflict concerns this call and not the open
  // request, whose journal must stay the same to the byte.
  const other = host.operations.edit("w", { ...input, values: { city: "Bergen" } });
  await expect(other).rejects.toMatchObject({ code: "conflict", definitive: false });
  expect(readFileSync(journal!, "utf8")).toBe(before);

  // An unknown action is refused before a journal is written, so the list of files below is
  // unchanged.
  await expect(host.operations.edit("w", { ...input, action: "erase" })).rejects.toThrow("invalid");
  expect(journalsIn(practice)).toEqual([journal]);
});

test("A damaged journal holds up only its own request", async () => {
  const practice = await openPractice();
  const host = practice.start();
  const [damaged, whole] = [
    await edit.input(practice, host, "damaged"),
    await edit.input(practice, host, "whole"),
  ];
  // The fault applies twice, once for each of the two requests, so both stay open.
  await practice.service.fault({ path: edit.path, mode: "drop-before", times: 2 });
  await expect(host.operations.edit("w", damaged)).rejects.toThrow("offline");
  // At this moment the only journal is that of the first request, so index 0 is certain to hit it.
  // The content breaks off in the middle of its JSON.
  writeFileSync(journalsIn(practice)[0]!, '{"kind": "edi');
  await expect(host.operations.edit("w", whole)).rejects.toThrow("offline");

  // The unreadable journal is passed over in the list instead of making the whole call fail.
  expect(await host.operations.pending("w")).toEqual([{ kind: "edit", input: whole }]);
  // The damaged file still occupies the place for this id, and a new journal does not overwrite
  // it. The request therefore never goes out, as the count of 0 below confirms.
  await expect(host.operations.edit("w", damaged)).rejects.toMatchObject({ code: "EEXIST" });
  await host.operations.edit("w", whole);
  const { records } = await practice.service.state();
  expect([edit.count(records, "damaged"), edit.count(records, "whole")]).toEqual([0, 1]);
});

test("Requests go out one at a time, and none over a connection that came after its call", async () => {
  const practice = await openPractice({ isLocal: true });
  const other = await startHostedService();
  const credential = readFileSync(other.credentialFile, "utf8");
  // The callback names host before its declaration. That works because it runs only when the host
  // makes its first watched call, and by then host is assigned.
  const { around } = during(0, () => host.client.connect("w", credential));
  const host = practice.start(around);
  const inputs = [
    await edit.input(practice, host, "request-1"),
    await edit.input(practice, host, "request-2"),
  ];
  const outcomes = await Promise.allSettled(inputs.map((input) => host.operations.edit("w", input)));
  const refused = { status: "rejected", reason: { code: "disconnected" } };
  // The first edit reached the service, but its connection was replaced before the answer was
  // used. The second was still waiting its turn and was not sent at all, which gives the counts 1
  // and 0 below.
  expect(outcomes).toMatchObject([refused, refused]);
  const editsAt = async ({ log }: HostedService) =>
    (await log()).filter(({ path }) => path.endsWith(edit.path)).length;
  expect([await editsAt(practice.service), await editsAt(other)]).toEqual([1, 0]);
});

test("A request made without a connection can be sent once there is one", async () => {
  const practice = await openPractice({ isLocal: true });
  const host = practice.start();
  const input = await edit.input(practice, host, "request-1");
  await host.client.disconnect("w");
  await expect(host.operations.edit("w", input)).rejects.toMatchObject({ code: "disconnected" });
  // Without a connection no journal is written, so the same input can later be sent as if for the
  // first time.
  expect(journalsIn(practice)).toEqual([]);
  await host.client.connect("w", readFileSync(practice.service.credentialFile, "utf8"));
  await host.operations.edit("w", input);
});
