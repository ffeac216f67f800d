import { randomUUID } from "node:crypto";
import { lstatSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { OutgrownFileError, WorkspaceContentError } from "@main/content/content-error";
import { moveIntoPlaceSync } from "@main/storage/move-into-place";
import { sha256 } from "@main/util/digest";
import { CONTENT_MODEL } from "@shared/content/content-model";
import { storePath } from "./paths";
import type { StoreContext } from "./store-context";

interface StoreFile {
  bytes: Buffer;
  digest: string;
}

/** One to write, on the terms of `writeStoreFile`. */
export interface PlainFile {
  path: string;
  bytes: Uint8Array;
  expected: string | null;
}

/** A plain file of the store; undefined when there is none. */
export function readStoreFile(store: StoreContext, relative: string): StoreFile | undefined {
  const path = storePath(store, relative);
  const status = lstatSync(path, { throwIfNoEntry: false });
  if (!status) return undefined;
  if (!status.isFile()) throw new WorkspaceContentError("limit");
  if (status.size > CONTENT_MODEL.maxAssetBytes) throw new OutgrownFileError(path);
  const bytes = readFileSync(path);
  return { bytes, digest: sha256(bytes) };
}

export const isTemporaryFile = (name: string) =>
  /\.[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\.tmp$/.test(name);

/** Writes a file beside its place and tells where it waits, for `placeStoreFile` to move it there. */
export function stageStoreFile(store: StoreContext, relative: string, bytes: string | Uint8Array): string {
  const path = storePath(store, relative);
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  const staged = `${path}.${randomUUID()}.tmp`;
  try {
    writeFileSync(staged, bytes, { flag: "wx", mode: 0o600, flush: true });
    return staged;
  } catch (error) {
    rmSync(staged, { force: true });
    throw error;
  }
}

const isAsExpected = (store: StoreContext, relative: string, expected?: string | null): boolean =>
  expected === undefined || (readStoreFile(store, relative)?.digest ?? null) === expected;

/** Moves a staged file into its place on the terms of `writeStoreFile`, or removes it. */
export function placeStoreFile(
  store: StoreContext,
  relative: string,
  staged: string,
  expected?: string | null,
): boolean {
  try {
    if (!isAsExpected(store, relative, expected)) return false;
    moveIntoPlaceSync(staged, storePath(store, relative));
    return true;
  } finally {
    rmSync(staged, { force: true });
  }
}

/**
 * Replaces a plain file in one step. With `expected`, only while the file still has that digest (null: while there is
 * no file), so that nothing the user did to it is overwritten. Answers whether it was written.
 */
export const writeStoreFile = (
  store: StoreContext,
  relative: string,
  bytes: string | Uint8Array,
  expected?: string | null,
): boolean =>
  isAsExpected(store, relative, expected) &&
  placeStoreFile(store, relative, stageStoreFile(store, relative, bytes), expected);
