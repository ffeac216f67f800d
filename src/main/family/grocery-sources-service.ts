/*
 * Runs a Python collector over a folder and returns its JSON once that has passed validation.
 * `select` collects first and then stores the folder under the key; `refresh` reads the stored
 * folder and collects from it again. A selection that can't be parsed is reported as
 * "disconnected", a failed collection as "unavailable".
 */
import { realpath } from "node:fs/promises";
import { join } from "node:path";
import { ZolReadError } from "@main/records/zol-read-error";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { sha256 } from "@main/util/digest";
import { runProgram } from "@main/util/run-program";
import { type GrocerySources, validateSources } from "@morlex/planning";
import { parseJson } from "@shared/util/json";
import { z } from "zod";

const PYTHON = "/usr/bin/python3";
const COLLECT_LIMITS = { timeoutMs: 240_000, maxBuffer: 5_000_000 };

const selectionSchema = z.object({ root: z.string() });

/** Collects a household's calendar, requests and orders from a folder that the user has picked. */
export class GrocerySourcesService {
  private readonly selections: string;

  constructor(
    dataDir: string,
    private readonly collector: string,
  ) {
    this.selections = join(dataDir, "grocery-sources");
  }

  /** Remembers the folder for `key`, but only once something could be collected from it. */
  async select(key: string, folder: string): Promise<GrocerySources> {
    // Links are resolved now, so a link that is pointed elsewhere later doesn't change which
    // folder is remembered.
    const root = await realpath(folder);
    const sources = await this.collect(root);
    await writeJsonFile(this.selectionPath(key), { root });
    return sources;
  }

  async refresh(key: string): Promise<GrocerySources> {
    const selection = selectionSchema.safeParse(await readJsonFile(this.selectionPath(key)));
    if (!selection.success) throw new ZolReadError("disconnected");
    return this.collect(selection.data.root);
  }

  async collect(folder: string): Promise<GrocerySources> {
    try {
      const run = await runProgram(PYTHON, [this.collector, "--hub", folder], COLLECT_LIMITS);
      // A nonzero exit leaves undefined, which then goes through the same validation as a
      // malformed document.
      const sources = run.exitCode === 0 ? parseJson(run.stdout) : undefined;
      validateSources(sources);
      return sources;
    } catch {
      throw new ZolReadError("unavailable");
    }
  }

  private selectionPath(key: string): string {
    // Named by the hash, since the key itself contains a colon.
    return join(this.selections, `${sha256(key)}.json`);
  }
}
