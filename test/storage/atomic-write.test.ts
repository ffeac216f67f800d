import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { createFileAtomic } from "@main/storage/atomic-write";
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
