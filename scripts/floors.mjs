// The folders of each side stand on floors, in the order in which ARCHITECTURE.md lists them: top first.
import { readdirSync, readFileSync } from "node:fs";
import { join, posix } from "node:path";
import { ROOT } from "./project.mjs";

export const SIDES = { "src/main": "@main", "src/renderer/src": "@renderer", "src/shared": "@shared" };

const IMPORT = /(?:\bfrom|\bimport|\bnew URL)\s*\(?\s*"([.@][^"]*)"/g;

/** What ARCHITECTURE.md says under the heading of a side. */
export function describeSide(side) {
  const sections = readFileSync(join(ROOT, "ARCHITECTURE.md"), "utf8").split("\n### ");
  return sections.find((text) => text.startsWith(`\`${side}\``)) ?? "";
}

/** Why the imports of one file are refused. `file` is relative to its side, with forward slashes. */
export function upwardImports(side, file, source) {
  const floors = Array.from(describeSide(side).matchAll(/^- `([\w-]+)`/gm), ([, area]) => area);
  // The entry points lie in no folder, above all of them.
  if (!file.includes("/")) return [];
  const [from] = file.split("/");
  if (!floors.includes(from)) return [`${side}/${file}: "${from}" has no floor; list it in ARCHITECTURE.md.`];

  return Array.from(source.matchAll(IMPORT)).flatMap(([, specifier]) => {
    const target = specifier.startsWith(".")
      ? posix.join(posix.dirname(file), specifier)
      : posix.relative(SIDES[side], specifier);
    const [to] = target.split("/");
    if (to === ".." || floors.indexOf(to) >= floors.indexOf(from)) return [];
    return [
      `${side}/${file} imports "${specifier}", but "${to}" stands above "${from}" (see ARCHITECTURE.md). ` +
        "A folder imports only lower ones, so that each can be read and changed without those above it: " +
        "move what both need down, or hand it in from above.",
    ];
  });
}

export function checkFloors() {
  return Object.keys(SIDES).flatMap((side) =>
    readdirSync(join(ROOT, side), { recursive: true })
      .filter((file) => /\.(tsx?|mjs)$/.test(file))
      .flatMap((file) =>
        upwardImports(side, file.replaceAll("\\", "/"), readFileSync(join(ROOT, side, file), "utf8")),
      ),
  );
}
