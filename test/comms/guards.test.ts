import { chmodSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { CommsOwnerGuard } from "@main/comms/owner-guard";
import { CommsRefreshLoop } from "@main/comms/refresh-loop";
import { CommsClientShareService } from "@main/comms/shares/comms-client-share-service";
import { APP_ORIGIN } from "@main/shell/renderer-origin";
import { signIn } from "@test/support/hosted-connection";
import { tempDir } from "@test/support/sandbox";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { startCommsHost } from "./comms-host";

const consent = { kind: "aiConsentStatus" };

test("only the application's own page, in a connected workspace, reaches the messages", async () => {
  const { request, shell, workspaceManager } = await startCommsHost();
  const from = (sender: object) => shell.openPage(sender).invoke("comms:request", [consent]);
  // The two messages tell two checks apart: a foreign address is stopped by the general IPC check,
  // while a subframe with the application's own origin passes that and is stopped by the comms
  // check.
  await expect(from({ url: "https://stranger.example/" })).rejects.toThrow("Unauthorized IPC sender");
  await expect(from({ url: "https://stranger.example/", isMainFrame: false })).rejects.toThrow(
    "Unauthorized IPC sender",
  );
  await expect(from({ url: `${APP_ORIGIN}/`, isMainFrame: false })).rejects.toThrow(
    "Unauthorized comms sender",
  );
  await expect(request(consent)).resolves.toMatchObject({ operation: "ai_consent" });

  const other = await workspaceManager.createWorkspace("Other", tempDir("other"));
  // The new workspace was never connected, so the same request from the same page now fails.
  await workspaceManager.setActiveWorkspace(other.id);
  await expect(request(consent)).rejects.toThrow("Connect Oru to see private Comms");
});

test("the messages of this computer stay with the account that saw them first", async () => {
  const { request, dataDir } = await startCommsHost();
  const record = join(dataDir, "private-comms-owner.v1");
  // The first accepted request writes the owner record, which the next line reads.
  await request(consent);
  const owner = readFileSync(record, "utf8");
  expect(owner).toMatch(/^[0-9a-f]{64}$/);

  // With the record gone, the next account to ask becomes the owner. That is user-bob here, so the
  // signed-in account is then turned away.
  rmSync(record);
  await new CommsOwnerGuard(dataDir).assert("user-bob");
  await expect(request(consent)).rejects.toThrow("Private Comms belongs to another Oru account on this Mac");
  // The record must be exactly 64 hexadecimal digits; even a line feed at the end makes it
  // invalid.
  writeFileSync(record, `${owner}\n`);
  await expect(request(consent)).rejects.toThrow("Private Comms owner record is invalid");
  writeFileSync(record, owner);
  await expect(request(consent)).resolves.toMatchObject({ operation: "ai_consent" });

  // Windows has no owner, group and other permission bits, so the remaining checks would mean
  // nothing there.
  if (process.platform === "win32") return;
  // The content is valid again, so the refusal comes from the mode alone, which lets other users
  // read the file.
  chmodSync(record, 0o644);
  await expect(request(consent)).rejects.toThrow("Private Comms owner record is invalid");
  rmSync(record);
  // The link's target doesn't exist. The record is removed first because a link can't be created
  // over an existing file.
  symlinkSync(join(tempDir(), "elsewhere"), record);
  await expect(request(consent)).rejects.toThrow("Private Comms owner record is unavailable");
});

test("mail is sorted by an outside model only while the user agrees", async () => {
  const { request, comms, commands, dataDir } = await startCommsHost();
  const index = { schema_version: 2, operation: "index" };
  comms.answer("index classify", { stdout: index });
  const refusal = { schema_version: 2, operation: "ai_consent_required", source: "gmail" };
  // Missing consent is an ordinary reply, not an error, and no command is run for it.
  await expect(request({ kind: "classifyOlder" })).resolves.toEqual(refusal);
  expect(commands()).toEqual([]);

  const granted = await request({ kind: "aiConsentGrant", confirm: true });
  expect(granted).toMatchObject({ operation: "ai_consent", gmail: true, grantedAt: expect.any(String) });
  // The status equals the whole grant, including its time, so the grant was kept and not just
  // acknowledged.
  await expect(request(consent)).resolves.toEqual(granted);
  await expect(request({ kind: "classifyOlder" })).resolves.toEqual(index);

  await request({ kind: "aiConsentRevoke", confirm: true });
  await expect(request({ kind: "classifyNew" })).resolves.toEqual(refusal);
  // Only a proper grant counts: the string "yes" is read as no consent, without an error.
  writeFileSync(join(dataDir, "comms-ai-consent.json"), '{"gmail":"yes"}');
  await expect(request(consent)).resolves.toMatchObject({ gmail: false, grantedAt: null });
});

test("a topic is not shown once another workspace has come to the front", async () => {
  const { request, comms, workspaceManager } = await startCommsHost();
  const reply = { schema_version: 1, operation: "topic_list", data: [] };
  const list = { kind: "topics", request: { op: "list" } };
  const other = await workspaceManager.createWorkspace("Other", tempDir("other"));
  comms.answer("topics", { stdout: reply });
  await expect(request(list)).resolves.toEqual(reply);

  comms.answer("topics", { stdout: reply, delayMs: 500 });
  // The expectation is attached before the request can fail, so the rejection is already handled
  // when it arrives during the steps below.
  const late = expect(request(list)).rejects.toThrow(
    "Open your connected personal workspace to use private topics",
  );
  // The earlier list was run one. Waiting for run two makes sure that the workspace changes while
  // the tool is still working, not before it starts.
  await vi.waitFor(() => expect(comms.runs()).toHaveLength(2), 10_000);
  await workspaceManager.setActiveWorkspace(other.id);
  await late;
});

test("the first look at what needs the user starts one refresh, and nothing that they haven't agreed to", async () => {
  const { request, comms, commands } = await startCommsHost();
  comms.answer("attention", { stdout: { schema_version: 2, operation: "attention" } });
  comms.answer("index refresh", { stdout: { schema_version: 2, operation: "index" } });
  await Promise.all([request({ kind: "attention" }), request({ kind: "attention" })]);
  await request({ kind: "attention" });
  // The refresh goes on in the background after the replies, so its command has to be waited for.
  await vi.waitFor(
    () => expect(commands().some((line) => line.startsWith("index refresh"))).toBe(true),
    10_000,
  );
  // The filter takes in every index command, so it would also catch a classification, for which no
  // consent was given.
  expect(commands().filter((line) => line.startsWith("index"))).toHaveLength(1);
});

test("a change of workspace doesn't end the refresh that the user has asked for since", async () => {
  const { request, comms, commands, service, hosted, workspaceManager } = await startCommsHost();
  comms.answer("attention", { stdout: { schema_version: 2, operation: "attention" } });
  comms.answer("index", { stdout: { schema_version: 2, operation: "index" }, delayMs: 300 });
  await request({ kind: "aiConsentGrant", confirm: true });
  const other = await workspaceManager.createWorkspace("Other", tempDir("other"));
  await signIn(hosted, service, other.id, "personal");

  // The promise below replaces this with its resolver, which lets the test decide when the first
  // `hasShares` call gets its answer.
  let answer = (_hasShares: boolean) => {};
  const hasShares = vi.spyOn(CommsClientShareService.prototype, "hasShares");
  onTestFinished(() => hasShares.mockRestore());
  hasShares.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await workspaceManager.setActiveWorkspace(other.id);
  await request({ kind: "attention" });
  // The answer belongs to the workspace change but arrives after the user's request. The refresh
  // must still get as far as classifying, its last awaited step here.
  answer(false);
  await vi.waitFor(
    () => expect(commands().some((line) => line.startsWith("index classify"))).toBe(true),
    10_000,
  );
});

// Runs after failed tests too, so a fake clock can't leak into the next test.
afterEach(() => void vi.useRealTimers());

test("the refresh loop runs one cycle at a time, and waits longer after each failure", async () => {
  vi.useFakeTimers();
  let outcome = Promise.reject<void>(new Error("offline"));
  // Nothing uses the rejected promise until the loop starts; this handler keeps it from being
  // reported as unhandled.
  outcome.catch(() => {});
  // `outcome` is read at each call, so assigning it anew decides how the next cycle ends.
  const cycle = vi.fn<(signal: AbortSignal) => Promise<void>>(() => outcome);
  const loop = new CommsRefreshLoop(cycle);
  loop.start();
  loop.start();
  expect(cycle).toHaveBeenCalledTimes(1);

  // Checks a wait to the millisecond: no new cycle one millisecond before `count` seconds, and
  // exactly one when they are full.
  const seconds = async (count: number) => {
    const before = cycle.mock.calls.length;
    await vi.advanceTimersByTimeAsync(count * 1000 - 1);
    expect(cycle).toHaveBeenCalledTimes(before);
    await vi.advanceTimersByTimeAsync(1);
    expect(cycle).toHaveBeenCalledTimes(before + 1);
  };
  for (const wait of [600, 1200, 2400, 4800]) await seconds(wait);
  // The fifth cycle has failed as well, yet the next wait is again 4,800 seconds and not 9,600, so
  // that is the ceiling. The sixth succeeds, which brings the wait back to 300.
  outcome = Promise.resolve();
  await seconds(4800);
  await seconds(300);

  // Stopped and started again within one cycle, it doesn't wait for the next turn.
  const cycles = cycle.mock.calls.length;
  let end = () => {};
  outcome = new Promise((resolve) => (end = resolve));
  await seconds(300);
  loop.stop();
  loop.start();
  outcome = Promise.resolve();
  end();
  await vi.advanceTimersByTimeAsync(0);
  // One of the two is the cycle that was held open, the other began as soon as it ended, with no
  // time passing on the clock.
  expect(cycle).toHaveBeenCalledTimes(cycles + 2);

  outcome = new Promise(() => {});
  await seconds(300);
  // While a cycle is running, `tick` returns the promise of that cycle and doesn't start another.
  expect(loop.tick()).toBe(loop.tick());
  loop.stop();
  expect(cycle.mock.lastCall?.[0].aborted).toBe(true);
  await vi.advanceTimersByTimeAsync(10_000_000);
  // One at the start, four after failures, two after the next waits of 4,800 and 300 seconds, the
  // held one, the one after the restart and the last, which was aborted.
  expect(cycle).toHaveBeenCalledTimes(10);
});
