import { lstat, open, readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { contentId } from "@shared/content/content-id";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { errorCode } from "@shared/util/errors";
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

async function readChangeFile(path: string): Promise<unknown> {
  const status = await lstat(path);
  insist(status.isFile() && status.nlink === 1 && status.size <= MAX_FILE_BYTES, "storage");
  const value = parseJson(await readFile(path, "utf8"));
  insist(value, "storage");
  return value;
}

export function readChange(scope: ChangeScope, kind: Kind, id: unknown): Promise<unknown> {
  insist(contentId(id), "invalid");
  return readChangeFile(join(scope.folder, `${kind}-${id}.json`));
}

export async function listChanges(scope: ChangeScope, kind: Kind): Promise<unknown[]> {
  const names = await readdir(scope.folder).catch((error: unknown) => {
    if (errorCode(error) === "ENOENT") return [];
    throw error;
  });
  const isOfKind = new RegExp(`^${kind}-[A-Za-z0-9_-]+\\.json$`);
  const own = names.filter((name) => isOfKind.test(name));
  return mapWithConcurrency(own, FILES_AT_ONCE, (name) => readChangeFile(join(scope.folder, name)));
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
