/*
 * Deletes sessions and closes tabs on a running host, with engine processes whose end the tests
 * can delay. What matters throughout is order: the engine must be gone before its file is judged
 * or removed, because it may write until then. Deletion tries the trash programs found on PATH and
 * falls back on unlinking, so PATH is replaced for each test.
 */
import { execFileSync } from "node:child_process";
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import { tempDir } from "@test/support/sandbox";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { message } from "./records";
import { startSessionHost } from "./session-host";

let programs: string;

// The machine's own trash programs stay out of reach.
beforeEach(() => {
  programs = tempDir("bin");
  for (const name of ["node", "ps", "sleep", "mv"]) {
    // The real programs are looked up while the old PATH is still in force. Afterwards only these
    // four and whatever a test installs can be found by name.
    symlinkSync(execFileSync("which", [name], { encoding: "utf8" }).trim(), join(programs, name));
  }
  vi.stubEnv("PATH", programs);
});
afterEach(() => void vi.unstubAllEnvs());

const install = (name: string, body: string) =>
  writeFileSync(join(programs, name), `#!/bin/sh\n${body}`, { mode: 0o755 });

test("a deleted session goes to the trash with its last words, and only its activity is remembered", async () => {
  const { session, bridge, engine, cwd, started } = await startSessionHost();
  const trash = tempDir("trash");
  // The first program fails, so deletion has to go on to "gio", which does move the file.
  install("trash", "exit 1");
  install("gio", `[ "$1" = trash ] && mv "$2" "${trash}"`);
  const other = engine.pastSession({ kind: "quon", cwd, messages: ["Stay"] });
  const path = engine.pastSession({ kind: "quon", cwd, messages: ["Fix it", "Done"] });
  const id = sessionIdFromPath(path);
  // The other session is opened first, so that a tab is there to take over as the replacement once
  // the second one is deleted.
  await Promise.all([bridge.tags.add(id, "mine"), session.archive(id), started(await session.switch(other))]);
  await started(await session.switch(path));
  const messagesCounted = async () => (await activityStatsStore.computeStats()).ranges[7].messages;
  const before = await messagesCounted();

  expect(await session.delete(path)).toEqual({ ok: true, method: "trash", replacementSessionPath: other });
  // The exit record is written as the engine ends, so finding it here shows that the file was
  // moved only after that.
  expect(readFileSync(join(trash, readdirSync(trash)[0]!), "utf8")).toContain("session_exit");
  expect(existsSync(path)).toBe(false);
  expect([await bridge.tags.getAll(), await session.listArchived()]).toEqual([{}, {}]);
  // The deleted file held two messages, and they are added to the count although the file has
  // gone.
  expect(await messagesCounted()).toBe(before + 2);
});

test("without a trash program the file is unlinked; a failure is reported and forgets nothing", async () => {
  const { session, bridge, engine, cwd } = await startSessionHost();
  const path = engine.pastSession({ cwd, messages: ["Hello"] });
  expect(await session.delete(path)).toMatchObject({ ok: true, method: "unlink" });
  // Deleting a file that is already gone counts as success.
  expect(await session.delete(path)).toMatchObject({ ok: true, method: "trash" });

  // A folder at the session's path can't be unlinked, which forces the failure. The tag set next
  // must survive it.
  mkdirSync(path);
  await bridge.tags.add(sessionIdFromPath(path), "mine");
  expect(await session.delete(path)).toMatchObject({
    ok: false,
    method: "unlink",
    error: expect.any(String),
  });
  expect(await bridge.tags.getAllUsed()).toEqual(["mine"]);
});

test("closing a tab removes only a file that the tab made and left provably empty", async () => {
  const { session, engine, cwd, started } = await startSessionHost();
  const unused = await session.createNew();
  const unusedPath = await started(unused);
  expect(await session.closeRuntime(unused.runtimeId)).toMatchObject({ empty: true, deleted: true });
  expect(existsSync(unusedPath)).toBe(false);

  // As empty as the first, but it existed before the tab, so closing must leave it alone.
  const opened = await session.switch(engine.pastSession({ cwd }));
  await started(opened);
  expect(await session.closeRuntime(opened.runtimeId)).toMatchObject({ empty: true, deleted: false });

  const damaged = await session.createNew();
  // The half-written line makes the content "unknown", which is not proof of emptiness, so the
  // file stays.
  appendFileSync(await started(damaged), '{"type":"mess');
  expect(await session.closeRuntime(damaged.runtimeId)).toMatchObject({ empty: false, deleted: false });
  expect(await session.closeRuntime("unknown")).toBeNull();
});

test("a message written while the engine ends saves the file", async () => {
  const { session, engine, started } = await startSessionHost({ start: { ignoreTerm: true } });
  const runtime = await session.createNew();
  const path = await started(runtime);
  // Not awaited, because the engine ignores SIGTERM and the message has to be written between that
  // signal and its end. If emptiness were judged when closing begins, the message would be lost
  // with the file.
  const closing = session.closeRuntime(runtime.runtimeId);
  await expect.poll(() => engine.processes()[0]?.signals).toContain("SIGTERM");
  appendFileSync(path, `${JSON.stringify(message("user", "Last words"))}\n`);
  process.kill(engine.processes()[0]!.pid, "SIGKILL");
  expect(await closing).toMatchObject({ empty: false, deleted: false });
});

test("a session deleted right after its tab was closed goes only when its engine has ended", async () => {
  const { session, engine, cwd, started } = await startSessionHost({ start: { ignoreTerm: true } });
  const runtime = await session.switch(engine.pastSession({ cwd, messages: ["Hello"] }));
  const path = await started(runtime);
  // Both calls start in the same turn, so the deletion arrives while the engine is still running.
  const gone = Promise.all([session.closeRuntime(runtime.runtimeId), session.delete(path)]);
  await expect.poll(() => engine.processes()[0]?.signals).toContain("SIGTERM");
  // Appending creates a missing file, so a deletion that didn't wait for the engine would leave a
  // file here and fail the last check.
  appendFileSync(path, `${JSON.stringify(message("user", "Last words"))}\n`);
  process.kill(engine.processes()[0]!.pid, "SIGKILL");
  await gone;
  expect(existsSync(path)).toBe(false);
});
