import { rm } from "node:fs/promises";
import { join } from "node:path";
import { readSealed, writeSealed } from "@main/hosted/sealed-file";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { sha256 } from "@main/util/digest";
import { ensure, ZolReadError } from "../zol-read-error";
import { localCredentialOf, type ZolCredential } from "./zol-credential";

/** The credentials of local record servers, one encrypted file for each workspace. */
export function storedCredentials(directory: string, codec: SecureStringCodec) {
  const pathOf = (workspaceId: string) => join(directory, "zol-connections", `${sha256(workspaceId)}.bin`);
  const refuse = () => {
    throw new ZolReadError("storage");
  };

  return {
    async read(workspaceId: string): Promise<ZolCredential> {
      const stored = await readSealed(codec, pathOf(workspaceId)).catch(refuse);
      ensure(stored !== undefined, "disconnected");
      try {
        return localCredentialOf(stored);
      } catch {
        return refuse();
      }
    },
    write: (workspaceId: string, credential: ZolCredential) =>
      writeSealed(codec, pathOf(workspaceId), credential).catch(refuse),
    remove: (workspaceId: string) => rm(pathOf(workspaceId), { force: true }),
  };
}
