// A file's name belongs to its folder: until that too is on the disk, a power cut takes back a file that was just saved.
import { closeSync, fsyncSync, linkSync, openSync, renameSync } from "node:fs";
import { link, open, rename, unlink } from "node:fs/promises";
import { dirname } from "node:path";
import { errorCode } from "@shared/util/errors";

/** From file systems that don't let a folder be flushed, and look after its names themselves. */
const CANNOT_FLUSH = ["EACCES", "EBADF", "EINVAL", "EISDIR", "ENOTSUP", "EPERM"];

function allowUnflushed(error: unknown): void {
  if (!CANNOT_FLUSH.includes(errorCode(error) ?? "")) throw error;
}

export async function flushFolder(path: string): Promise<void> {
  try {
    const folder = await open(path);
    await folder.sync().finally(() => folder.close());
  } catch (error) {
    allowUnflushed(error);
  }
}

function flushFolderSync(path: string): void {
  try {
    const folder = openSync(path, "r");
    try {
      fsyncSync(folder);
    } finally {
      closeSync(folder);
    }
  } catch (error) {
    allowUnflushed(error);
  }
}

/** Replaces what stands there. */
export async function moveIntoPlace(from: string, to: string): Promise<void> {
  await rename(from, to);
  await flushFolder(dirname(to));
}

/** Never replaces: fails with "EEXIST" where something stands already. */
export async function moveIntoFreePlace(from: string, to: string): Promise<void> {
  await link(from, to);
  await unlink(from);
  await flushFolder(dirname(to));
}

export function moveIntoPlaceSync(from: string, to: string): void {
  renameSync(from, to);
  flushFolderSync(dirname(to));
}

/** The file keeps its first name too. Never replaces. */
export function linkIntoPlaceSync(from: string, to: string): void {
  linkSync(from, to);
  flushFolderSync(dirname(to));
}
