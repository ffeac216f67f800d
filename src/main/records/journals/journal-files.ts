import { readdir, unlink } from "node:fs/promises";
import { join } from "node:path";
import { createFileAtomic, writeFileAtomic } from "@main/storage/atomic-write";
import { readJsonFile } from "@main/storage/json-file";
import { sha256 } from "@main/util/digest";
import { pathExists } from "@main/util/path-exists";
import { errorCode } from "@shared/util/errors";
import { isObject } from "@shared/util/guards";

/**
 * What a workspace's requests need to be repeated after a crash, one file for each request. A damaged file counts as
 * missing, so that it holds up no other request; it still refuses a new one in its place.
 */
export function journalFiles<Journal extends object>(folder: string, prefix = "") {
  const pathOf = (requestId: string) => join(folder, `${prefix}${sha256(requestId)}.json`);

  async function read(path: string): Promise<Journal | undefined> {
    const journal = await readJsonFile(path);
    return isObject(journal) ? (journal as Journal) : undefined;
  }

  async function names(): Promise<string[]> {
    const all = await readdir(folder).catch((error: unknown) => {
      if (errorCode(error) === "ENOENT") return [];
      throw error;
    });
    return all.filter((name) => name.startsWith(prefix) && name.endsWith(".json"));
  }

  return {
    pathOf,
    read: (requestId: string) => read(pathOf(requestId)),
    exists: (requestId: string) => pathExists(pathOf(requestId)),

    /** Answers the journal that counts: that of an earlier attempt, or else this one. */
    async open(requestId: string, journal: Journal): Promise<Journal> {
      const path = pathOf(requestId);
      try {
        // First, because there is hardly ever another one.
        await createFileAtomic(path, JSON.stringify(journal));
        return journal;
      } catch (error) {
        const kept = errorCode(error) === "EEXIST" && (await read(path));
        if (!kept) throw error;
        return kept;
      }
    },
    create: (requestId: string, journal: Journal) =>
      createFileAtomic(pathOf(requestId), JSON.stringify(journal)),
    write: (requestId: string, journal: Journal) =>
      writeFileAtomic(pathOf(requestId), JSON.stringify(journal)),

    async remove(requestId: string): Promise<void> {
      // `rm` would look at the file first, and cost every write as much again.
      await unlink(pathOf(requestId)).catch((error: unknown) => {
        if (errorCode(error) !== "ENOENT") throw error;
      });
    },

    count: async () => (await names()).length,
    async list(): Promise<Journal[]> {
      const journals = await Promise.all((await names()).map((name) => read(join(folder, name))));
      return journals.filter((journal) => journal !== undefined);
    },
  };
}
