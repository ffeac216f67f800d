import { randomUUID } from "node:crypto";
import { lstatSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { WorkspaceContentError } from "@main/content/content-error";
import { sha256 } from "@main/util/digest";
import { CONTENT_MODEL } from "@shared/content/content-model";
import { storePath } from "./paths";
import type { StoreContext } from "./store-context";

export interface StoreFile {
  bytes: Buffer;
  digest: string;
}

/** A plain file of the store; undefined when there is none. */
export function readStoreFile(store: StoreContext, relative: string): StoreFile | undefined {
  const path = storePath(store, relative);
  const status = lstatSync(path, { throwIfNoEntry: false });
  if (!status) return undefined;
  if (!status.isFile() || status.size > CONTENT_MODEL.maxAssetBytes) throw new WorkspaceContentError("limit");
  const bytes = readFileSync(path);
  return { bytes, digest: sha256(bytes) };
}

export const isTemporaryFile = (name: string) =>
  /\.[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\.tmp$/.test(name);

/**
 * Replaces a plain file in one step. With `expected`, only while the file still has that digest (null: while there is
 * no file), so that nothing the user did to it is overwritten. Answers whether it was written.
 */
export function writeStoreFile(
  store: StoreContext,
  relative: string,
  bytes: string | Uint8Array,
  expected?: string | null,
): boolean {
  const isAsExpected = () =>
    expected === undefined || (readStoreFile(store, relative)?.digest ?? null) === expected;

  const path = storePath(store, relative);
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  if (!isAsExpected()) return false;
  const temporary = `${path}.${randomUUID()}.tmp`;
  try {
    writeFileSync(temporary, bytes, { flag: "wx", mode: 0o600, flush: true });
    if (!isAsExpected()) return false;
    renameSync(temporary, storePath(store, relative));
    return true;
  } finally {
    rmSync(temporary, { force: true });
  }
}
