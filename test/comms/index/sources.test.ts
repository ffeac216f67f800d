/*
 * Checks what the index says about its sources: how fresh and reachable each is, whether the
 * judgment service has a key, and what became of a voice recording. Connection health is worked
 * out from checkpoint rows and a fixed time. The recording and reopening tests change files on
 * disk between reads, because the code must notice that a file is no longer the one it knew.
 */
import { chmodSync, mkdirSync, renameSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { createCommsIndex } from "@main/comms/index/comms-index";
import { readConnections } from "@main/comms/index/connections";
import { readIndexStatus } from "@main/comms/index/index-status";
import { readMemoShow } from "@main/comms/index/memo-show";
import { isoFromApple } from "@main/comms/index/voice-memos";
import { readZivAvailability } from "@main/comms/index/ziv-availability";
import { startComms } from "@test/support/comms";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, it, onTestFinished } from "vitest";
import { createIndex } from "../../stand-ins/comms/index/schema";
import { message, openIndex } from "./index-fixture";

/**
 * The time is handed to readConnections, so the ages below don't depend on the clock.
 */
const NOW = new Date("2026-03-01T12:00:00.000Z");
const minutesAgo = (minutes: number) => new Date(NOW.getTime() - minutes * 60_000).toISOString();

// Each row has a title, a source ID, the checkpoints stored and the part of the health that
// matters. The limit for fresh mail lies between 14 and 16 minutes. A code is recognised whatever
// its capitals, as "token_Expired" shows. An error older than the last check is dropped, but one
// of the same moment counts.
it.for<[string, string, Record<string, object>, object]>([
  [
    "was never read",
    "whatsapp:wacli",
    {},
    { access: "not_connected", freshness: "never", recovery: "connect_whatsapp" },
  ],
  [
    "was read 14 minutes ago",
    "gmail:work",
    { "gmail:work": { checked_at: minutesAgo(14) } },
    { freshness: "fresh", coverage: "partial" },
  ],
  [
    "was read 16 minutes ago",
    "gmail:work",
    { "gmail:work": { checked_at: minutesAgo(16) } },
    { freshness: "stale" },
  ],
  [
    "lost its grant",
    "gmail:work",
    { "gmail:work": { checked_at: minutesAgo(1), code: "token_Expired" } },
    { access: "reconnect_required", failure_kind: "authentication", coverage: "failed" },
  ],
  [
    "had a recording without words",
    "voice_memos:local",
    { "voice_memos:local": { checked_at: minutesAgo(1), code: "transcript_empty" } },
    { access: "connected", failure_kind: "processing", coverage: "partial" },
  ],
  [
    "may not be read",
    "messages:local",
    { "messages:local": { code: "permission_denied" } },
    { access: "error", recovery: "check_permissions" },
  ],
  [
    "failed before it was read again",
    "gmail:work",
    {
      "gmail:work": { checked_at: minutesAgo(1) },
      "source_error:gmail:work": { checked_at: minutesAgo(2), code: "x" },
    },
    { error_code: null },
  ],
  [
    "failed as it was read",
    "gmail:work",
    {
      "gmail:work": { checked_at: minutesAgo(1) },
      "source_error:gmail:work": { checked_at: minutesAgo(1), code: "x" },
    },
    { error_code: "x", failure_kind: "source" },
  ],
])("tells how a source does that %s", ([, id, checkpoints, health]) => {
  const rows = Object.entries(checkpoints).map(([key, value]) => ({ key, value }));
  const { items } = readConnections(readIndexStatus(openIndex({ checkpoints: rows })), NOW);
  expect(items.find((item) => item.id === id)).toMatchObject(health);
});

// The key's line may have spaces around the equals sign and quotes around the value.
it("takes the key of the judgment service only from a private file", () => {
  const file = join(homedir(), ".config/hearthkeep/relationships/providers.env");
  mkdirSync(dirname(file), { recursive: true });
  // The mode given here applies only when the file is created, which is why the next step changes
  // it with chmodSync.
  writeFileSync(file, "OTHER=1\nTYPESAFE_API_KEY = 'k'\n", { mode: 0o600 });
  expect(readZivAvailability({})).toEqual({ status: "ok", model: "ziv-1.13.0" });
  // Mode 640 lets the group read the file, and that is enough to refuse it. A key from the
  // environment is taken even while the file has this mode.
  chmodSync(file, 0o640);
  expect(readZivAvailability({})).toEqual({ status: "error", code: "credential-file-not-private" });
  expect(readZivAvailability({ TYPESAFE_API_KEY: "k" }).status).toBe("ok");
});

// The empty index knows nothing of the recordings, so r1 is shown from the catalogue with no
// processing. The sample index used at the end does hold a result for it.
it("shows a recording, and that its sound has changed since it was read", () => {
  const { env, indexPath } = startComms();
  const db = openIndex({});
  expect(readMemoShow(db, "r1")).toMatchObject({ item: { audio_available: true }, processing: null });
  expect(() => readMemoShow(db, "memo:a/b")).toThrow("Use an exact recording ID.");
  expect(() => readMemoShow(db, "none")).toThrow("No recording matches that exact ID.");
  const catalogue = new Sqlite(join(env.MORLEX_COMMS_VOICE_MEMOS_DIR, "CloudRecordings.db"));
  // The new path leads out of the recordings directory, and the reader has to refuse it.
  catalogue.exec("UPDATE ZCLOUDRECORDING SET ZPATH = '../r2.m4a' WHERE ZUNIQUEID = 'r2'");
  catalogue.close();
  expect(() => readMemoShow(db, "r2")).toThrow("unsafe Voice Memos audio path");

  // New content no longer fits what was transcribed. The old transcript and suggestion must then
  // be withheld, since they describe another sound.
  writeFileSync(join(env.MORLEX_COMMS_VOICE_MEMOS_DIR, "r1.m4a"), "another sound");
  const index = createCommsIndex(indexPath);
  onTestFinished(index.close);
  // The promise is returned so that the test lasts until the reply is checked; the index is closed
  // after that.
  return expect(index.request({ kind: "memoShow", id: "r1" })).resolves.toMatchObject({
    processing: { status: "stale_source", transcript: null, suggestion: null },
  });
});

// The catalogue counts seconds from the start of 2001 in UTC. The fraction has six digits even
// when it is zero, so 0.25 becomes .250000.
it("writes the catalogue's times with microseconds", () => {
  expect(isoFromApple(0)).toBe("2001-01-01T00:00:00.000000+00:00");
  expect(isoFromApple(0.25)).toBe("2001-01-01T00:00:00.250000+00:00");
});

// A failed request doesn't spoil the index object: the same request function works as soon as the
// file exists.
it("notices a new copy of the index, and tells when there is none", async () => {
  const path = join(tempDir(), "comms.sqlite");
  const { request, close } = createCommsIndex(path);
  const count = async () => (await request({ kind: "status" })).index;
  await expect(count()).rejects.toThrow(`Comms index does not exist: ${path}`);
  createIndex(path, { messages: [message("a")] });
  expect(await count()).toMatchObject({ messages: { email: 1 } });
  createIndex(`${path}.new`, { messages: [message("a"), message("b")] });
  // Renaming puts another file at the same path while the first may still be open. A connection
  // that was simply kept would go on reading the old file and count one message instead of two.
  renameSync(`${path}.new`, path);
  expect(await count()).toMatchObject({ messages: { email: 2 } });
  close();
  await expect(count()).rejects.toThrow("Comms engine is closed");
});
