/*
 * Reads and saves files at picked paths, against real files in temporary folders. Reading takes a
 * plain file up to a byte limit; saving puts a new file in place of the old one and refuses a file
 * that has a second name. The tests rely on POSIX modes, links and the mkfifo command.
 */
import { execFileSync } from "node:child_process";
import {
  appendFileSync,
  chmodSync,
  linkSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { readPicked, savePickedOriginal } from "@main/content/picked-files";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const pick = (name: string) => join(tempDir(), name);

test("reads a file up to its limit, and no link, folder or pipe", async () => {
  const path = pick("a");
  writeFileSync(path, "12345");
  // The limit is inclusive: five bytes pass with 5 and fail with 4.
  expect(String(await readPicked(path, 5))).toBe("12345");
  await expect(readPicked(path, 4)).rejects.toThrow("limit");
  await expect(readPicked(dirname(path), 5)).rejects.toThrow("limit");
  const pipe = pick("pipe");
  execFileSync("mkfifo", [pipe]);
  // Nobody writes to this pipe, so an ordinary open for reading would wait forever; the refusal
  // has to come without that.
  await expect(readPicked(pipe, 5)).rejects.toThrow("limit");
  symlinkSync(path, `${path}-link`);
  await expect(readPicked(`${path}-link`, 5)).rejects.toThrow("storage");
});

test("refuses a file that changes while it is read", async () => {
  const path = pick("a");
  // Large enough that the timer can append while the read goes on, and far enough below the limit
  // of 100,000,000 that the growth ends in "conflict" and not in "limit".
  writeFileSync(path, Buffer.alloc(50_000_000));
  const reading = readPicked(path, 100_000_000);
  const growing = setInterval(() => appendFileSync(path, "more"), 1);
  await expect(reading.finally(() => clearInterval(growing))).rejects.toThrow("conflict");
});

test("replaces a file that keeps its mode, and makes a new one for the owner only", async () => {
  const path = pick("backup.json");
  await savePickedOriginal(path, Buffer.from("one"));
  expect(statSync(path).mode & 0o777).toBe(0o600);
  // Differs from the 0o600 of a new file, so the mode survives only if saving carries it over.
  chmodSync(path, 0o664);
  const before = statSync(path);
  await savePickedOriginal(path, Buffer.from("two"));
  expect(readFileSync(path, "utf8")).toBe("two");
  expect(statSync(path).mode).toBe(before.mode);
  // Written beside and moved over, so that the old backup stands until the new one is whole.
  expect(statSync(path).ino).not.toBe(before.ino);
  expect(readdirSync(dirname(path))).toEqual(["backup.json"]);
});

test("leaves a file alone that has another name", async () => {
  const path = pick("a");
  writeFileSync(path, "mine");
  symlinkSync(path, `${path}-link`);
  await expect(savePickedOriginal(`${path}-link`, Buffer.from(""))).rejects.toThrow("path");
  // A hard link makes path itself one of two names for the same file. Moving a new file over it
  // would leave the twin with the old content.
  linkSync(path, `${path}-twin`);
  await expect(savePickedOriginal(path, Buffer.from(""))).rejects.toThrow("path");
  expect(readFileSync(path, "utf8")).toBe("mine");
});
