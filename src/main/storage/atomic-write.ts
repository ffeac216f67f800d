import { randomBytes } from "node:crypto";
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { mkdir, rm, stat, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { realpathDeepest } from "@main/util/realpath-deepest";
import { errorCode } from "@shared/util/errors";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { setAsideUnless } from "./damaged-files";
import { flushFolder, moveIntoFreePlace, moveIntoPlace, moveIntoPlaceSync } from "./move-into-place";

const OWNER_ONLY_FILE = 0o600;

export interface WriteOptions {
  /** Owner-only unless the file is meant to be shared, like one inside a project folder. */
  mode?: number;
  /**
   * Replaces what a link at the path leads to, instead of the link: people keep such files elsewhere, with their dotfiles.
   * Not for a file inside a project, whose links may lead anywhere.
   */
  isUsersOwn?: boolean;
  /** What stands there and is refused by this is set aside, instead of being lost. */
  isSound?: (text: string) => boolean;
}

/** A folder that is made for a file is open to those who may read the file. */
const folderMode = (fileMode: number) => fileMode | ((fileMode & 0o444) >> 2);

/** The writes to a file land in the order they were asked for. */
const inTurn = createKeyedQueue();

// A name per write: a synchronous save at quit must never share a file with one still running.
const temporaryPath = (path: string) => `${path}.${randomBytes(6).toString("hex")}.tmp`;

export const isTemporaryPath = (path: string) => /\.[0-9a-f]{12}\.tmp$/.test(path);

/** With those above it that are missing; each is named by the next. */
async function makeFolder(path: string, mode: number): Promise<void> {
  const highest = await mkdir(path, { recursive: true, mode });
  if (!highest) return;
  for (let made = path; made.length >= highest.length; made = dirname(made)) await flushFolder(dirname(made));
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
      await makeFolder(dirname(path), folderMode(mode));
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

/** Where a link at the path leads. One to a device, such as "/dev/null", is replaced itself. */
async function linkedFile(path: string): Promise<string> {
  const target = await realpathDeepest(path);
  const found = await stat(target).catch(() => null);
  return found?.isFile() === false ? path : target;
}

/**
 * Replaces a file in one step: whenever the process dies or the power fails, the old content or the new one is there,
 * whole; once this has settled, the new one.
 */
export function writeFileAtomic(
  path: string,
  content: string | Uint8Array,
  { mode = OWNER_ONLY_FILE, isUsersOwn = false, isSound }: WriteOptions = {},
): Promise<void> {
  return inTurn(path, async () => {
    const target = isUsersOwn ? await linkedFile(path) : path;
    if (isSound) await setAsideUnless(isSound, target);
    await writeBeside(target, content, mode, moveIntoPlace);
  });
}

/** The same for a new file: it appears whole or not at all, and fails with "EEXIST" where one stands already. */
export function createFileAtomic(
  path: string,
  content: string | Uint8Array,
  { mode = OWNER_ONLY_FILE }: Pick<WriteOptions, "mode"> = {},
): Promise<void> {
  return inTurn(path, () => writeBeside(path, content, mode, moveIntoFreePlace));
}

/** For start-up and the last pass of a quit, where nothing can be awaited. */
export function writeFileAtomicSync(path: string, content: string): void {
  const temporary = temporaryPath(path);
  mkdirSync(dirname(path), { recursive: true, mode: folderMode(OWNER_ONLY_FILE) });
  try {
    writeFileSync(temporary, content, { flag: "wx", mode: OWNER_ONLY_FILE, flush: true });
    moveIntoPlaceSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
