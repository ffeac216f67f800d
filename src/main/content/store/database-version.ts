import { lstatSync } from "node:fs";
import { join } from "node:path";
import { DATABASE_FILE } from "./model-files";

/**
 * Tells the database and its log, as they lie in the folder, from what anybody makes of them. An empty log counts for none:
 * it comes and goes with whoever reads.
 */
export const databaseVersion = (root: string): string =>
  ["", "-wal"]
    .map((suffix) => lstatSync(join(root, DATABASE_FILE + suffix), { throwIfNoEntry: false }))
    .map((file) => (file?.size ? [file.ino, file.size, file.mtimeMs].join() : ""))
    .join(" ");
