import { access } from "node:fs/promises";

/**
 * Any failure of `access` gives false, not only a missing file, and the promise never rejects for
 * it.
 */
export function pathExists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  );
}
