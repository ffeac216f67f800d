/*
 * Links the chosen engines' entry scripts into `.local/bin` under the given home.
 */
import { mkdirSync, rmSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

export const entryPoint = (kind) => fileURLToPath(new URL(`${kind}.js`, import.meta.url));

/** Puts the engines where a user's installation would be. */
export function installEngines(home, kinds = ["oru", "quon"]) {
  const bin = join(home, ".local", "bin");
  mkdirSync(bin, { recursive: true });
  // Both names go first, since `symlinkSync` fails on an existing path and an engine absent from
  // `kinds` must not remain.
  for (const kind of ["oru", "quon"]) rmSync(join(bin, kind), { force: true });
  for (const kind of kinds) symlinkSync(entryPoint(kind), join(bin, kind));
}
