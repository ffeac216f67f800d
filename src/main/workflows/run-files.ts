import type { Stats } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { createSerialQueue } from "@shared/util/serial-queue";
import { LOG_SCOPE, MAX_PARSED_RUN_FILE_BYTES, RUN_FILE_READ_CONCURRENCY } from "./limits";
import { projectRun, type RecordedRun, type WorkflowRunRecord } from "./run-record";
import { filesEndingIn, RUN_FILE_EXTENSION } from "./workflow-paths";

/** Keeps an id a single file name, and a single word of a command. */
const RUN_ID = /^[a-zA-Z0-9._-]{1,200}$/;

/** By folder, then by file. It holds the summaries only: a run file carries whole transcripts. */
const runCache = new Map<string, Map<string, { stamp: string; run: Promise<RecordedRun | null> }>>();

/** One file at a time, so that large ones never come to be parsed in the same turn of the event loop. */
const inTurn = createSerialQueue();

const oversizeWarned = new Set<string>();

/**
 * A project can hold a link under the name of a run file: to a device, or to one of the system's endless files,
 * which claim to be regular and empty.
 */
async function parsableFile(path: string): Promise<Stats | undefined> {
  const stats = await stat(path).catch(() => undefined);
  if (!stats?.isFile() || stats.size === 0) return undefined;
  if (stats.size <= MAX_PARSED_RUN_FILE_BYTES) return stats;
  if (!oversizeWarned.has(path))
    appLog.warn(LOG_SCOPE, "Run file too large to read", { path, size: stats.size });
  oversizeWarned.add(path);
  return undefined;
}

function readRecord(path: string): Promise<WorkflowRunRecord | null> {
  return inTurn(async () => {
    const value = parseJson(await readFile(path, "utf8"));
    return isObject(value) ? value : null;
  });
}

/** The runs of a folder in the order of its listing. An unchanged file costs one look at its metadata. */
export async function readRunFiles(folder: string): Promise<RecordedRun[]> {
  const paths = new Set(await filesEndingIn(RUN_FILE_EXTENSION, folder));
  const cache = runCache.get(folder) ?? new Map<never, never>();
  for (const path of cache.keys()) if (!paths.has(path)) cache.delete(path);
  if (paths.size > 0) runCache.set(folder, cache);
  else runCache.delete(folder);

  async function readRun(path: string): Promise<RecordedRun | null> {
    const stats = await parsableFile(path);
    if (!stats) return null;
    const stamp = `${stats.mtimeMs}:${stats.size}:${stats.ino}`;
    const known = cache.get(path);
    if (known?.stamp === stamp) return known.run;
    const run = readRecord(path).then(
      // A copy, because a text that was cut keeps the whole one alive.
      (record) => record && structuredClone(projectRun(record)),
      () => {
        // Unlike a broken file, an unreadable one can recover without changing.
        cache.delete(path);
        return null;
      },
    );
    cache.set(path, { stamp, run });
    return run;
  }

  const runs = await mapWithConcurrency([...paths], RUN_FILE_READ_CONCURRENCY, readRun);
  return runs.filter((run) => run !== null);
}

/** Always read afresh. While the extension rewrites a file, its backup stands in for it. */
export async function readRunRecord(folders: string[], runId: string): Promise<WorkflowRunRecord | null> {
  if (!RUN_ID.test(runId)) return null;
  const files = folders.map((folder) => join(folder, runId + RUN_FILE_EXTENSION));
  for (const path of files.flatMap((file) => [file, `${file}.bak`])) {
    const record = (await parsableFile(path)) && (await readRecord(path).catch(() => null));
    if (record) return record;
  }
  return null;
}
