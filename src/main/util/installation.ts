import { existsSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { version } from "../../../package.json";

/** Written beside the built host by whoever packages the application; a checkout has none. */
const PACKAGED_MARKER = "packaged";

const moduleDir = dirname(fileURLToPath(import.meta.url));

function findRoot(folder: string): string {
  const isRoot = existsSync(join(folder, "package.json")) || dirname(folder) === folder;
  return isRoot ? folder : findRoot(dirname(folder));
}

export const APP_ROOT = findRoot(moduleDir);
/** The build's output: the folder that holds `main`, `preload` and `renderer`. */
export const OUT_DIR = dirname(moduleDir);
export const APP_VERSION = version;
export const IS_PACKAGED = existsSync(join(moduleDir, PACKAGED_MARKER));
/** The page server of `npm run dev`; a packaged copy never listens to the variable. */
export const DEV_SERVER_URL = IS_PACKAGED ? undefined : process.env.ORU_DESKTOP_DEV_SERVER_URL;

/** A build has resources of its own, so that an update doesn't change them under an open application. */
export function resourcePath(...segments: string[]): string {
  const own = join(OUT_DIR, "resources", ...segments);
  return existsSync(own) ? own : join(APP_ROOT, "resources", ...segments);
}
