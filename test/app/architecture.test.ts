/*
 * Holds the source tree to its documented layering: folders must be named in ARCHITECTURE.md, and
 * a folder may not import from one that stands above it. Both checks work from the sides and
 * floors defined in `floors.mjs`.
 */
import { readdirSync } from "node:fs";
import { basename, join } from "node:path";
import { APP_ROOT } from "@main/util/installation";
import { expect, test } from "vitest";
import { describeSide, SIDES, upwardImports } from "../../scripts/floors.mjs";

test.each(Object.keys(SIDES))("ARCHITECTURE.md names every folder of %s", (side) => {
  const section = describeSide(side);
  // `entry.path` is the parent directory, so folders directly inside a `locales` folder are
  // exempt, while `locales` itself must be named. Names count only in backticks.
  const unnamed = readdirSync(join(APP_ROOT, side), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isDirectory() && basename(entry.path) !== "locales")
    .filter(({ name }) => !section.includes(`\`${name}\``));
  expect(unnamed.map(({ name }) => name)).toEqual([]);
});

// Covers a type import by alias, a re-export by relative path and a dynamic import. The last case
// has empty source: a folder without a floor is refused whatever it imports.
test.each([
  ["src/main", "git/a.ts", 'import type { A } from "@main/app/app-state";', '"app" stands above "git"'],
  ["src/main", "engine/rpc/a.ts", 'export * from "../../workspaces/b";', '"workspaces" stands above'],
  ["src/renderer/src", "kit/a.ts", 'const b = import("@renderer/store/b");', '"store" stands above "kit"'],
  ["src/shared", "novel/a.ts", "", '"novel" has no floor'],
])("an upward import in %s/%s is refused with the reason", (side, file, source, reason) => {
  expect(upwardImports(side, file, source)).toEqual([expect.stringContaining(reason)]);
});
