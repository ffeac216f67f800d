import { randomBytes } from "node:crypto";
import { mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { link, mkdir, rename, rm, unlink, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { errorCode } from "@shared/util/errors";
import { createKeyedQueue } from "@shared/util/serial-queue";

const OWNER_ONLY_FILE = 0o600;

export interface WriteOptions {
  /** Owner-only unless the file is meant to be shared, like one inside a project folder. */
  mode?: number;
}

/** A folder that is made for a file is open to those who may read the file. */
const folderMode = (fileMode: number) => fileMode | ((fileMode & 0o444) >> 2);

/** The writes to a file land in the order they were asked for. */
const inTurn = createKeyedQueue();

// A name per write: a synchronous save at quit must never share a file with one still running.
const temporaryPath = (path: string) => `${path}.${randomBytes(6).toString("hex")}.tmp`;

export const isTemporaryPath = (path: string) => /\.[0-9a-f]{12}\.tmp$/.test(path);

/** Unlike renaming, linking never replaces. */
async function moveToNew(temporary: string, path: string): Promise<void> {
  await link(temporary, path);
  await unlink(temporary);
}

/** Writes beside the path; `publish` then gives the finished file its name. */
async function writeBeside(
  path: string,
  content: string | Uint8Array,
  mode: number,
  publish: (temporary: string, path: string) => Promise<void>,
): Promise<void> {
  const temporary = temporaryPath(path);
  const write = () => writeFile(temporary, content, { flag: "wx", mode, flush: true });
  try {
    await write().catch(async (error: unknown) => {
      if (errorCode(error) !== "ENOENT") throw error;
      // Only a folder's first file has to make it.
      await mkdir(dirname(path), { recursive: true, mode: folderMode(mode) });
      await write();
    });
    await publish(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true });
    // The user, who may be told of it, knows only the file itself.
    if (errorCode(error)) Object.assign(error as Error, { path });
    throw error;
  }
}

/** Replaces a file in one step: whenever the process dies, the old content or the new one is there, whole. */
export function writeFileAtomic(
  path: string,
  content: string | Uint8Array,
  { mode = OWNER_ONLY_FILE }: WriteOptions = {},
): Promise<void> {
  return inTurn(path, () => writeBeside(path, content, mode, rename));
}

/** The same for a new file: it appears whole or not at all, and fails with "EEXIST" where one stands already. */
export function createFileAtomic(
  path: string,
  content: string | Uint8Array,
  { mode = OWNER_ONLY_FILE }: WriteOptions = {},
): Promise<void> {
  return inTurn(path, () => writeBeside(path, content, mode, moveToNew));
}

/** For start-up and the last pass of a quit, where nothing can be awaited. */
export function writeFileAtomicSync(path: string, content: string): void {
  const temporary = temporaryPath(path);
  mkdirSync(dirname(path), { recursive: true, mode: folderMode(OWNER_ONLY_FILE) });
  try {
    writeFileSync(temporary, content, { flag: "wx", mode: OWNER_ONLY_FILE, flush: true });
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
