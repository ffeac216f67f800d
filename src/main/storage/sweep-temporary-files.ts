import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { isTemporaryPath } from "./atomic-write";

async function removeIfAbandoned(path: string): Promise<void> {
  // A younger one belongs to a write of this run.
  if ((await stat(path)).mtimeMs < performance.timeOrigin) await rm(path);
}

/**
 * Removes what the writes of a killed host left in the data folder and the folders directly in it; deeper down
 * lie the user's checkouts. Only for the host that holds the instance lock. Never fails.
 */
export async function sweepTemporaryFiles(folder: string, depth = 1): Promise<void> {
  for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
    const path = join(folder, entry.name);
    if (entry.isFile() && isTemporaryPath(path)) await removeIfAbandoned(path).catch(() => {});
    else if (entry.isDirectory() && depth > 0) await sweepTemporaryFiles(path, depth - 1);
  }
}
