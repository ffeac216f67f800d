import { readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

export const ROOT = fileURLToPath(new URL("..", import.meta.url));
export const OUT_DIR = join(ROOT, "out");
/** Written after each build into `out`, so that `npm start` knows whether the sources are newer. */
export const BUILD_STAMP = join(OUT_DIR, ".built");

export const hostEntry = (outDir) => join(outDir, "main/index.js");

/** The script behind a package's command, to be run with Node itself and no shell. */
export function packageCommand(name, command) {
  const folder = join(ROOT, "node_modules", name);
  return join(folder, JSON.parse(readFileSync(join(folder, "package.json"), "utf8")).bin[command]);
}
