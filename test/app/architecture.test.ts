import { readdirSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { APP_ROOT } from "@main/app/installation";
import { expect, test } from "vitest";

const sections = readFileSync(join(APP_ROOT, "ARCHITECTURE.md"), "utf8").split("\n### ");

test.each(["src/main", "src/renderer/src", "src/shared"])(
  "ARCHITECTURE.md names every folder of %s",
  (side) => {
    const section = sections.find((text) => text.startsWith(`\`${side}\``)) ?? "";
    const unnamed = readdirSync(join(APP_ROOT, side), { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isDirectory() && basename(entry.path) !== "locales")
      .filter(({ name }) => !section.includes(`\`${name}\``));
    expect(unnamed.map(({ name }) => name)).toEqual([]);
  },
);
