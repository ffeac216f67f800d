import { readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { ActivityStatsStore } from "@main/sessions/activity-stats";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { header, message, sessionFile } from "./records";

// A zone whose clocks went forward two days before NOW.
process.env.TZ = "Europe/Berlin";
const NOW = new Date(2026, 2, 31, 0, 30);

function dated(daysAgo: number, hour: number, fields = {}) {
  const timestamp = new Date(2026, 2, 31 - daysAgo, hour, 30).toISOString();
  return message("assistant", "", { timestamp }, fields);
}

function setUp() {
  const folder = tempDir();
  const paths = {
    sessionsDir: tempDir(),
    storeFile: join(folder, "stats.json"),
    modelsFile: join(tempDir(), "models.yml"),
  };
  return {
    ...paths,
    folder,
    openStore: () => new ActivityStatsStore(paths),
    session: (name: string, records: unknown[]) =>
      sessionFile([header(), ...records], join(paths.sessionsDir, "--app--", `${name}.jsonl`)),
  };
}

test("days, streaks and the peak hour follow the local calendar", async () => {
  const { openStore, session } = setUp();
  session(
    "old",
    [8, 7, 6, 5, 4].map((age) => dated(age, 23)),
  );
  session("nested/run", [dated(2, 9), dated(1, 9), dated(0, 0), dated(0, 14), dated(1, 14)]);
  const store = openStore();
  const { days, ranges } = await store.computeStats(NOW);

  expect(new Set(days.map(({ date }) => date)).size).toBe(365);
  expect(days.slice(-4).map(({ date, messages }) => `${date} ${messages}`)).toEqual([
    "2026-03-28 0",
    "2026-03-29 1",
    "2026-03-30 2",
    "2026-03-31 2",
  ]);
  expect(ranges[30]).toMatchObject({
    sessions: 2,
    activeDays: 8,
    currentStreak: 3,
    longestStreak: 5,
    peakHour: 23,
  });
  expect((await store.computeStats(new Date(2026, 3, 4))).ranges[7]).toMatchObject({
    currentStreak: 0,
    peakHour: 9,
  });
});

test("tokens are summed by model, and a model keeps the last name it had", async () => {
  const { openStore, session, modelsFile } = setUp();
  writeFileSync(modelsFile, "providers:\n  own:\n    models:\n      - { id: big, name: Big One }\n");
  session("a", [
    dated(0, 0, { model: "__proto__", usage: { input: "12", output: "many" } }),
    dated(0, 0, { model: "big", usage: { input: 100, output: 20 } }),
    dated(0, 0, { model: "big" }),
  ]);
  const store = openStore();
  await store.refresh(NOW);
  rmSync(modelsFile);
  expect((await store.computeStats(NOW)).ranges[7]).toMatchObject({
    messages: 3,
    totalTokens: 132,
    models: [
      { model: "big", name: "Big One", input: 100, output: 20 },
      { model: "__proto__", name: null, input: 12, output: 0 },
    ],
  });
});

test("a deleted session stays in the totals of the next run", async () => {
  const { openStore, session } = setUp();
  const path = session("a", [dated(1, 9)]);
  await openStore().captureBeforeDelete(path);
  rmSync(path);
  expect((await openStore().computeStats(NOW)).ranges[7]).toMatchObject({ sessions: 1, messages: 1 });
});

test("the save at quit replaces a damaged file and drops what is too old", () => {
  const { openStore, session, storeFile } = setUp();
  writeFileSync(storeFile, "{cut");
  session("kept", [dated(400, 9)]);
  session("too-old", [dated(401, 9)]);
  session("undated", []);
  openStore().flushSync(NOW);
  expect(Object.keys(JSON.parse(readFileSync(storeFile, "utf8")).sessions)).toEqual(["kept"]);
});

test("a file without a day that counts is not read again, and not at all when it rests since before those", async () => {
  const { openStore, session } = setUp();
  const resting = new Date(2026, 2, 31 - 401, 12);
  utimesSync(session("resting", [dated(1, 9)]), resting, resting);
  utimesSync(session("copied", [dated(500, 9)]), NOW, NOW);
  const store = openStore();
  await store.refresh(NOW);
  utimesSync(session("copied", [dated(1, 9)]), NOW, NOW);
  expect((await store.computeStats(NOW)).ranges[7]).toMatchObject({ sessions: 0 });
});

test("a save at quit during a running save leaves one whole file", async () => {
  const { openStore, session, storeFile, folder } = setUp();
  const errors = vi.spyOn(console, "error");
  const store = openStore();
  let saved = false;
  const saving = store.captureBeforeDelete(session("a", [dated(1, 9)])).then(() => {
    saved = true;
  });
  for (let count = 0; !saved; count++) {
    session(`later-${count}`, [dated(0, 0)]);
    store.flushSync(NOW);
    await new Promise(setImmediate);
  }
  await saving;
  expect(JSON.parse(readFileSync(storeFile, "utf8")).sessions).toHaveProperty("a");
  expect(readdirSync(folder)).toEqual(["stats.json"]);
  expect(errors).not.toHaveBeenCalled();
});
