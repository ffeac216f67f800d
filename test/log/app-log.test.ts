/*
 * Exercises the application log: what stays in memory, what reaches the file, and what rotation, a
 * failed write or a slow one do to the entries. createLog gives a test its own file, a clock that
 * stands at 7 and a short flush delay. Entries are written after that delay, so tests poll written
 * until the file has caught up.
 */
import { existsSync, mkdirSync, readFileSync, rmdirSync, statSync, writeFileSync } from "node:fs";
import { appendFile } from "node:fs/promises";
import { join } from "node:path";
import { AppLog } from "@main/log/app-log";
import { describeLogDetail } from "@main/log/log-lines";
import { tempDir } from "@test/support/sandbox";
import { afterEach, expect, test, vi } from "vitest";

// Spying keeps the real functions at work, but lets a test replace appendFile for a single call.
vi.mock("node:fs/promises", { spy: true });
afterEach(() => vi.useRealTimers());

function createLog(flushDelayMs = 1) {
  const path = join(tempDir(), "app-log.jsonl");
  const log = new AppLog({ logPath: path, now: () => 7, flushDelayMs });
  return { log, path, written: async () => (await log.readPersisted()).map(({ message }) => message) };
}

test("memory keeps the last 200 entries, the file all of them", async () => {
  const { log, written } = createLog();
  const messages = Array.from({ length: 250 }, (_, index) => `m${index}`);
  for (const message of messages) log.info("app", message);
  // Of m0 to m249, the oldest 50 leave memory, which leaves m50 to m249.
  expect(log.getRecent().map(({ message }) => message)).toEqual(messages.slice(50));
  await expect.poll(written).toEqual(messages);
});

test("the valid entries of earlier runs come first", () => {
  const { log, path } = createLog();
  const old = { ts: 1, level: "warn", scope: "app", message: "old", extra: true };
  // Just the first line is valid, its unknown field included. A ts that is text, a detail of null,
  // a cut-off line and a blank one are skipped without losing the rest.
  const lines = [old, { ...old, ts: "1" }, { ...old, detail: null }].map((line) => JSON.stringify(line));
  writeFileSync(path, `${lines.join("\n")}\n{"ts":\n\n`);
  log.error("app", "new");
  expect(log.getRecent().map(({ message }) => message)).toEqual(["old", "new"]);
  // Nothing was awaited, so the delayed flush can't have run yet: an existing file is narrowed to
  // its owner before that.
  expect(statSync(path).mode & 0o777).toBe(0o600);
});

test("a quit writes what is pending, as compact lines", () => {
  // With a delay of a minute only flushSync can write here, and its second call has nothing left
  // to repeat.
  const { log, path } = createLog(60_000);
  log.warn("git", "é\n", { code: 1 });
  log.info("app", "plain", null);
  log.flushSync();
  log.flushSync();
  expect(readFileSync(path, "utf8")).toBe(
    '{"ts":7,"level":"warn","scope":"git","message":"é\\n","detail":"{\\"code\\":1}"}\n' +
      '{"ts":7,"level":"info","scope":"app","message":"plain"}\n',
  );
  expect(statSync(path).mode & 0o777).toBe(0o600);
});

// The limit is 512 × 1024 = 524,288 bytes and is itself still allowed; one byte more moves the
// file to ".1". The blank lines that fill it aren't entries, so "next" is read alone in both
// cases.
test.each([
  [524_288, false],
  [524_289, true],
])("a file of %i bytes is rotated: %s", async (size, rotated) => {
  const { log, path, written } = createLog();
  writeFileSync(path, "\n".repeat(size));
  log.info("app", "next");
  await vi.waitFor(() => expect(statSync(path).size).not.toBe(size), 15_000);
  await expect.poll(written).toEqual(["next"]);
  expect(existsSync(`${path}.1`)).toBe(rotated);
});

test("entries of a failed write go out with the next one", async () => {
  const { log, path, written } = createLog();
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  // A folder at the log's path makes the append fail. It may go only after the complaint, or the
  // first write could succeed.
  mkdirSync(path);
  log.info("app", "first");
  await expect.poll(() => complaint.mock.calls.length).toBe(1);
  rmdirSync(path);
  log.info("app", "second");
  await expect.poll(written).toEqual(["first", "second"]);
});

test("a write slower than the delay loses and repeats nothing", async () => {
  const { log, path, written } = createLog(2000);
  vi.useFakeTimers();
  // While the first write is held up, "second" arrives and its delay runs out, then "third"
  // follows. A flush that started regardless, or cleared the queue at the end of the write, would
  // reorder, repeat or lose entries.
  vi.mocked(appendFile).mockImplementationOnce(async (_path, lines) => {
    log.info("app", "second");
    await vi.advanceTimersByTimeAsync(2000);
    log.info("app", "third");
    writeFileSync(path, lines, { flag: "a" });
  });
  log.info("app", "first");
  vi.advanceTimersByTime(2000);
  await expect.poll(written).toEqual(["first", "second", "third"]);
});

test("any detail becomes text", () => {
  // Without a prototype it has no toString, and the cycle defeats JSON, so both usual ways to text
  // throw.
  const cyclic: Record<string, unknown> = Object.create(null);
  cyclic.self = cyclic;
  const error = new Error("boom");
  expect([error, "text", 0, cyclic, 1n].map(describeLogDetail)).toEqual([
    error.stack,
    "text",
    "0",
    "[object Object]",
    "1",
  ]);
});
