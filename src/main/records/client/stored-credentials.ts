/*
 * Keeps workspace credentials in sealed files and, once read or written, in memory. Callers that
 * ask at the same time share one loading promise, and every change reaches the file before the
 * memory.
 */
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { readSealed, writeSealed } from "@main/hosted/sealed-file";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { sha256 } from "@main/util/digest";
import { ensure, ZolReadError } from "../zol-read-error";
import { localCredentialOf, type ZolCredential } from "./zol-credential";

function refuse(): never {
  throw new ZolReadError("storage");
}

/** The credentials of local record servers, one encrypted file for each workspace. */
export function storedCredentials(directory: string, codec: SecureStringCodec) {
  /** Every request needs one; a file that couldn't be read is read again. */
  const known = new Map<string, Promise<ZolCredential>>();
  const pathOf = (workspaceId: string) => join(directory, "zol-connections", `${sha256(workspaceId)}.bin`);

  async function load(workspaceId: string): Promise<ZolCredential> {
    const stored = await readSealed(codec, pathOf(workspaceId)).catch(refuse);
    // A credential that isn't there means "disconnected"; a file that can't be read or understood
    // means "storage".
    ensure(stored !== undefined, "disconnected");
    try {
      return localCredentialOf(stored);
    } catch {
      return refuse();
    }
  }

  return {
    read(workspaceId: string): Promise<ZolCredential> {
      const kept = known.get(workspaceId);
      if (kept) return kept;
      const loading = load(workspaceId);
      known.set(workspaceId, loading);
      // Only the failed promise itself is dropped: a write that came in the meantime has put
      // another one here, which has to stay.
      loading.catch(() => known.get(workspaceId) === loading && known.delete(workspaceId));
      return loading;
    },

    async write(workspaceId: string, credential: ZolCredential): Promise<void> {
      // The file comes first: if writing it fails, the credential known until now stays in use.
      await writeSealed(codec, pathOf(workspaceId), credential).catch(refuse);
      known.set(workspaceId, Promise.resolve(credential));
    },

    async remove(workspaceId: string): Promise<void> {
      await rm(pathOf(workspaceId), { force: true });
      known.delete(workspaceId);
    },
  };
}
