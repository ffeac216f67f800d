import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { createFileAtomic, writeFileAtomic } from "@main/storage/atomic-write";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("a new file is created whole, once, and never replaces another", async () => {
  const folder = tempDir();
  const path = join(folder, "journal.json");
  const attempts = ["first", "second", "third"].map((text) => createFileAtomic(path, text));
  const outcomes = await Promise.allSettled(attempts);
  expect(outcomes.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "rejected"]);
  expect(outcomes[1]).toMatchObject({ reason: { code: "EEXIST" } });
  expect(readFileSync(path, "utf8")).toBe("first");
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(readdirSync(folder)).toEqual(["journal.json"]);
});

test("a folder made for a private file is private too", async () => {
  const folder = tempDir();
  await writeFileAtomic(join(folder, "own", "grants", "a.bin"), "");
  await writeFileAtomic(join(folder, "shared", "rules.json"), "", { mode: 0o644 });
  const modeOf = (name: string) => statSync(join(folder, name)).mode & 0o777;
  expect(["own", "own/grants", "shared"].map(modeOf)).toEqual([0o700, 0o700, 0o755]);
});
