import { chmodSync, statSync } from "node:fs";

/** Takes back what other users may do with a file or folder, which may be from a time when they could read it. */
export function keepToOwner(path: string): void {
  try {
    chmodSync(path, statSync(path).mode & 0o700);
  } catch {
    // It isn't there yet, or its file system has no modes.
  }
}
