/*
 * Starts whole hosts on a throwaway home and talks to them over their bridge, for local workspaces
 * and for ones backed by a hosted test service. Most tests that need the service set its origin,
 * start a host and sign in before they touch content. Faults set on the service then interrupt a
 * request, and the tests check what the host reports, what it has put on disk and how the work is
 * taken up again. Stopping a host and starting another without a new home stands for a restart, so
 * whatever the second one knows came from disk or from the service.
 */
import { randomUUID } from "node:crypto";
import { lstatSync, mkdirSync, readdirSync, readlinkSync } from "node:fs";
import { type FileHandle, open } from "node:fs/promises";
import { dirname, join } from "node:path";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { startHost, type TestHost } from "@test/support/host";
import { type HostedService, startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";

async function openWorkspace({ bridge }: TestHost): Promise<string> {
  const folder = join(tempDir("project"), "azores");
  mkdirSync(folder, { recursive: true });
  return (await bridge.workspace.create("Azores", folder)).id;
}

/**
 * Turns a refusal into an exception that carries its code, so a test fails at the call that was
 * refused, and narrows the type to the value.
 */
function unwrap<Value>(reply: { ok: true; value: Value } | { ok: false; error: string }): Value {
  if (!reply.ok) throw new Error(reply.error);
  return reply.value;
}

/**
 * Begins an attempt, approves its user code on the service and then polls until the attempt has a
 * result. A refusal thrown by `unwrap` inside the poll is retried like a null result, so a lasting
 * one shows only after 15 seconds.
 */
async function signIn({ hosted }: TestHost["bridge"], service: HostedService) {
  const { attemptId, userCode } = unwrap(await hosted.begin({ intent: "sign-in" }));
  await service.approve(userCode);
  return vi.waitFor(
    async () => {
      const result = unwrap(await hosted.finish(attemptId));
      // Null means that there is no result yet; the failed expectation is what makes `waitFor` try
      // again.
      expect(result).not.toBeNull();
      return result!;
    },
    { timeout: 15_000, interval: 300 },
  );
}

test("a page written in one run is there in the next, and each group refuses in its own way", async () => {
  freshHome();
  const first = await startHost();
  const id = await openWorkspace(first);
  const { content } = first.bridge;
  unwrap(await content.command(id, { type: "initialize", starter: "blank" }));
  const created = await content.command(id, {
    type: "create-page",
    id: "faial",
    parentId: null,
    title: "Faial",
    body: "The early ferry is the calm one.",
    document: null,
  });
  expect(unwrap(created).pages.map(({ title }) => title)).toEqual(["Workspace", "Faial"]);
  // The first host has to be gone before the second opens the same home.
  await first.stop();

  const { bridge, invoke } = await startHost();
  expect(unwrap(await bridge.content.get(id)).pages.at(-1)?.body).toBe("The early ferry is the calm one.");

  const error = (code: string) => expect.objectContaining({ ok: false, error: code });
  // Channel, arguments, expected code. The calls go through `invoke` because the typed bridge
  // would not accept arguments such as 7 or null. The same mistake has different codes by group:
  // an unknown workspace is "missing" for content, "storage" for hosted and "invalid" for
  // groceries.
  const refusals: [string, unknown[], string][] = [
    ["content:get", ["nobody"], "missing"],
    ["content:get", [7], "invalid"],
    ["content:read", [id, "faial", "1"], "invalid"],
    ["content:command", [id, null], "invalid"],
    ["hosted:status", ["nobody"], "storage"],
    ["hosted:status", [7], "invalid"],
    ["zol:model", ["nobody"], "storage"],
    ["zol:model", [7], "storage"],
    ["zol:model", [id], "disconnected"],
    ["groceries:read", ["nobody"], "invalid"],
    ["schema:state", [id, {}], "disconnected"],
    ["changes:list", [7], "invalid"],
  ];
  for (const [channel, args, code] of refusals) {
    // The message names the row, since all of them run within one test.
    expect(await invoke(channel, args), `${channel} ${JSON.stringify(args)}`).toEqual(error(code));
  }
});

test("a user signs in, and reads, creates and renames over the connection", async () => {
  freshHome();
  const service = await startHostedService();
  // Set before the host starts, so that it is in place whenever the host reads it.
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const { bridge, shell } = await startHost();
  const { hosted, zol } = bridge;
  const connected = await signIn(bridge, service);
  expect(shell.opener.openUrl).toHaveBeenCalledOnce();
  expect(await bridge.workspace.list()).toContainEqual(
    expect.objectContaining({ id: connected.workspaceId, name: connected.name, kind: "hosted" }),
  );

  const id = connected.workspaceId;
  const { modelDigest } = unwrap(await zol.model(id));
  const { record, pageId } = unwrap(
    await zol.create(id, {
      requestId: "request-client-1",
      entity: "client",
      modelDigest,
      values: { name: "Okafor family", lead_surname: "Okafor", kind: "household" },
    }),
  );
  const { pages, hosted: binding } = unwrap(await bridge.content.get(id));
  // The page made along with the record must point back to that record.
  expect(pages.find((page) => page.id === pageId)?.recordBinding).toEqual(record.reference);
  expect(binding?.origin).toBe(service.origin);
  expect(unwrap(await zol.pendingCreations(id))).toEqual([]);

  await service.record("claim", "claim-1", { statement: "They met in Faial", status: "review" });
  const { record: claim } = unwrap(await zol.record(id, service.reference("claim", "claim-1")));
  // Registered only after the creation and the read, so that the count below is about the
  // correction.
  const changed = vi.fn();
  zol.onChanged(changed);
  const correction = await zol.command(id, {
    command: "relationship.correct",
    reference: claim.reference,
    expectedRevision: claim.revision,
    requestId: "request-claim-1",
    values: { statement: "They met in Horta", status: "confirmed", review_note: "" },
  });
  expect(unwrap(correction).record.values.statement).toBe("They met in Horta");
  // Another reason would close what is open on the screen, with all that was typed.
  await vi.waitFor(() => expect(changed).toHaveBeenCalledWith(id, "content"));
  // Checked after the wait, so a call with another reason that came before "content" fails here
  // too.
  expect(changed).toHaveBeenCalledOnce();

  const renamed = await hosted.rename(id, {
    name: "Harbour Travel",
    expectedName: connected.name,
    requestId: randomUUID(),
  });
  expect(unwrap(renamed).workspaceName).toBe("Harbour Travel");
  expect((await bridge.workspace.list()).find((entry) => entry.id === id)?.name).toBe("Harbour Travel");
});

/** Tells whether a folder's flush has put the file as it stands now under its name. */
async function watchFlushes() {
  // Maps a path to the inode that stood under this name when its folder was last flushed.
  const named = new Map<string, number>();
  // `FileHandle` is imported as a type only, so any open handle has to lend its prototype for the
  // spy.
  const file = await open(tempDir());
  const prototype: FileHandle = Object.getPrototypeOf(file);
  await file.close();
  const { sync } = prototype;
  const spy = vi.spyOn(prototype, "sync").mockImplementation(function (this: FileHandle) {
    // Finds the path behind the descriptor through /proc, which ties this helper to Linux.
    const path = readlinkSync(`/proc/self/fd/${this.fd}`);
    // Flushing a file secures its content but not its name; only flushes of folders are recorded.
    if (lstatSync(path).isDirectory()) {
      for (const name of readdirSync(path)) named.set(join(path, name), lstatSync(join(path, name)).ino);
    }
    // The real flush still runs, on the handle it was called for.
    return sync.call(this);
  });
  onTestFinished(() => spy.mockRestore());
  // A file replaced by renaming has a new inode: if 7 was recorded and 8 now stands under the
  // name, the answer is false until the folder is flushed again. A path that does not exist
  // throws.
  return (path: string) => named.get(path) === lstatSync(path).ino;
}

test("what was saved, and what a request in doubt needs, would outlive a power cut", async () => {
  const { dataDir } = freshHome();
  const service = await startHostedService();
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const { bridge } = await startHost();
  const { workspaceId: id } = await signIn(bridge, service);
  const { modelDigest } = unwrap(await bridge.zol.model(id));
  // Watching starts after the sign-in, so only flushes caused by the steps below count.
  const isOnDisk = await watchFlushes();

  await service.fault({ path: "/create", mode: "drop-after" });
  const input = { requestId: "request-1", entity: "client", modelDigest, values: { name: "Okafor" } };
  expect(await bridge.zol.create(id, input)).toMatchObject({ error: "offline" });
  await bridge.tags.add("session-1", "ferry");
  // Saved twice, because a flush after the first save alone must not pass for the second, which
  // may have put another file under the name.
  for (const fontSize of [17, 18]) await bridge.settings.save({ fontSize });

  // The names are relative to the data folder, so the pattern takes only paths that begin with
  // "zol-creation".
  const journals = readdirSync(dataDir, { recursive: true, encoding: "utf8" }).filter((name) =>
    /^zol-creation.*json$/.test(name),
  );
  expect(journals).toHaveLength(1);
  // A new file is found after a power cut only if the folders above it kept their names too, so
  // the journal's folder and "zol-creation" are checked like files.
  const saved = [...journals, dirname(journals[0]!), "zol-creation", "session-tags.json", "settings.json"];
  // Comparing the list of failures with an empty one makes a failing test name the files
  // concerned.
  expect(saved.filter((name) => !isOnDisk(join(dataDir, name)))).toEqual([]);
});

test("an answer that stops half-way holds up no further saving", async () => {
  freshHome();
  const service = await startHostedService();
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const { bridge } = await startHost();
  const { workspaceId: id } = await signIn(bridge, service);
  const { modelDigest } = unwrap(await bridge.zol.model(id));
  const create = (name: string) =>
    bridge.zol.create(id, { requestId: name, entity: "client", modelDigest, values: { name } });

  // The flag affects only contexts created after it is set, so `gc` is taken from a new one.
  setFlagsFromString("--expose-gc");
  // Collecting every 50 ms during the stalled request would expose a time limit that hangs on an
  // object nobody holds any longer.
  const collecting = setInterval(runInNewContext("gc"), 50);
  onTestFinished(() => clearInterval(collecting));
  // Kept before the stub goes in; otherwise `hurry` would call itself.
  const startTimer = setTimeout;
  const hurry = (run: () => void, ms?: number, ...rest: []) =>
    startTimer(run, ms === 30_000 ? 1_000 : ms, ...rest);
  vi.stubGlobal("setTimeout", hurry);
  // Also restores the timer when an expectation fails before the line that does so below.
  onTestFinished(() => void vi.unstubAllGlobals());
  await service.fault({ path: "/create", mode: "stall" });
  expect(await create("Okafor")).toMatchObject({ error: "offline" });
  vi.unstubAllGlobals();
  // This save gets through only if the stalled one has let go of whatever saves wait for.
  expect(await create("Silva")).toMatchObject({ ok: true });
});

test("pages that a record is still to get say what keeps them, until the interrupted save is resumed", async () => {
  freshHome();
  const service = await startHostedService();
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const first = await startHost();
  const { workspaceId: id } = await signIn(first.bridge, service);
  await service.record("client", "okafor", { name: "Okafor family" });
  const client = service.reference("client", "okafor");
  await service.fault({ path: "/api/v1/oru/content/agency/rpc/provisionRecordPages", mode: "drop-before" });
  expect(await first.bridge.zol.provisionPages(id, client)).toMatchObject({ error: "offline" });
  await first.stop();

  const { hosted, zol } = (await startHost()).bridge;
  // The new host still knows of the interrupted save and refuses to start another beside it.
  expect(await zol.provisionPages(id, client)).toMatchObject({ error: "resume-required" });
  // Resumed one after the other; a refusal stops the test here instead of at the next call.
  for (const { id: key } of unwrap(await hosted.pending(id))) unwrap(await hosted.resume(id, key));
  expect(await zol.provisionPages(id, client)).toMatchObject({ ok: true });
});

test("resuming a new client after a crash takes up the interrupted save of its pages", async () => {
  freshHome();
  const service = await startHostedService();
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const first = await startHost();
  const { workspaceId: id } = await signIn(first.bridge, service);
  const { modelDigest } = unwrap(await first.bridge.zol.model(id));
  const input = { requestId: "request-1", entity: "client", modelDigest, values: { name: "Okafor" } };
  // The fault is on the request for the record's pages, not on the one that creates the client, so
  // the creation is interrupted between its two parts.
  await service.fault({ path: "/api/v1/oru/content/agency/rpc/provisionRecordPages", mode: "drop-after" });
  expect(await first.bridge.zol.create(id, input)).toMatchObject({ error: "offline" });
  await first.stop();

  const { hosted, zol, content } = (await startHost()).bridge;
  const [left] = unwrap(await zol.pendingCreations(id));
  // The stored input is sent again as it was, request id included, so this continues the first
  // creation instead of starting a second.
  const { pageId } = unwrap(await zol.create(id, left!.input));
  // Exactly one: none would mean a lost page, two a repeated one.
  expect(unwrap(await content.get(id)).pages.filter((page) => page.id === pageId)).toHaveLength(1);
  // The creation and the save of its pages are tracked apart, and both must be settled.
  expect([unwrap(await hosted.pending(id)), unwrap(await zol.pendingCreations(id))]).toEqual([[], []]);
});
