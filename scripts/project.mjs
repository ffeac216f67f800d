import "./node-version.mjs";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

export const isWindows = process.platform === "win32";
export const ROOT = fileURLToPath(new URL("..", import.meta.url));
/** Tells for which packages and which Node the installed ones are, once they are known to work. */
export const INSTALL_STAMP = join(ROOT, "node_modules/.installed");
/** Leads to the newest build. */
export const OUT_DIR = join(ROOT, "out");

export const hostEntry = (outDir) => join(outDir, "main/index.js");

/** The script behind a package's command, to be run with Node itself and no shell. */
export function packageCommand(name, command) {
  const folder = join(ROOT, "node_modules", name);
  return join(folder, JSON.parse(readFileSync(join(folder, "package.json"), "utf8")).bin[command]);
}
