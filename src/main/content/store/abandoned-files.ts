import { lstatSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { readState } from "./state";
import type { StoreContext } from "./store-context";
import { isTemporaryFile } from "./store-files";

/** Removes what the writes of a killed host left beside the plain files. Never fails: the store works without it. */
export function removeAbandonedFiles(store: StoreContext): void {
  try {
    // The user may have imported a file with such a name.
    const items = new Set(readState(store).items.map(({ path }) => join(store.root, path)));
    for (const entry of readdirSync(store.root, { recursive: true, withFileTypes: true })) {
      const path = join(entry.parentPath, entry.name);
      if (!entry.isFile() || !isTemporaryFile(entry.name) || items.has(path)) continue;
      // A younger one belongs to a write that is still running, here or in another process.
      if (lstatSync(path).mtimeMs < performance.timeOrigin) rmSync(path);
    }
  } catch {
    // The next start tries again.
  }
}
