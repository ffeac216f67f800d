import { lstat, open, readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { setAsideFile } from "@main/storage/damaged-files";
import { contentId } from "@shared/content/content-id";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { errorCode, errorMessage } from "@shared/util/errors";
import { parseJson } from "@shared/util/json";
import { insist } from "./change-error";
import type { ChangeScope, ChangeServices } from "./change-scope";

const MAX_FILE_BYTES = 12_000_000;
const FILES_AT_ONCE = 8;

type Kind = "proposal" | "comms";

interface Revised {
  id: string;
  revision: number;
}

/** What it says, or nothing when it is damaged. */
async function readChangeFile(path: string): Promise<unknown> {
  const status = await lstat(path);
  insist(status.isFile() && status.nlink === 1 && status.size <= MAX_FILE_BYTES, "storage");
  return parseJson(await readFile(path, "utf8"));
}

export async function readChange(scope: ChangeScope, kind: Kind, id: unknown): Promise<unknown> {
  insist(contentId(id), "invalid");
  const change = await readChangeFile(join(scope.folder, `${kind}-${id}.json`));
  insist(change, "storage");
  return change;
}

/** Nothing for one that can't be read: it must not hide the others. The user is told of a damaged one as it goes aside. */
async function readListed(path: string): Promise<unknown> {
  try {
    const change = await readChangeFile(path);
    if (!change) setAsideFile(path);
    return change;
  } catch (error) {
    appLog.warn("changes", `${path} is left out: ${errorMessage(error)}`);
    return undefined;
  }
}

export async function listChanges(scope: ChangeScope, kind: Kind): Promise<unknown[]> {
  const names = await readdir(scope.folder).catch((error: unknown) => {
    if (errorCode(error) === "ENOENT") return [];
    throw error;
  });
  const isOfKind = new RegExp(`^${kind}-[A-Za-z0-9_-]+\\.json$`);
  const own = names.filter((name) => isOfKind.test(name));
  const changes = await mapWithConcurrency(own, FILES_AT_ONCE, (name) =>
    readListed(join(scope.folder, name)),
  );
  return changes.filter(Boolean);
}

/** Resolves once the file would survive a power cut. */
async function writeChangeFile(folder: string, name: string, value: object): Promise<void> {
  const text = JSON.stringify(value);
  insist(Buffer.byteLength(text) <= MAX_FILE_BYTES, "limit");
  await writeFileAtomic(join(folder, name), text);
  await flushFolder(folder);
}

async function flushFolder(folder: string): Promise<void> {
  // Windows flushes no folders.
  if (process.platform === "win32") return;
  const handle = await open(folder);
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

export async function writeChange(
  { changed }: ChangeServices,
  { folder, workspaceId }: ChangeScope,
  kind: Kind,
  value: Revised,
): Promise<void> {
  await writeChangeFile(folder, `${kind}-${value.id}.json`, value);
  changed(workspaceId);
}

/** Keeps a revision that is about to be replaced. An attempt that was cut short may have kept it before. */
export function keepRevision({ folder }: ChangeScope, value: Revised): Promise<void> {
  return writeChangeFile(folder, `history-${value.id}-${value.revision}.json`, value);
}
