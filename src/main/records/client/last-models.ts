import { rm } from "node:fs/promises";
import { join } from "node:path";
import { readSealed, writeSealed } from "@main/hosted/sealed-file";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { sha256 } from "@main/util/digest";
import type { ZolModel } from "@shared/records/zol-model";
import { isObject } from "@shared/util/guards";
import { createKeyedQueue } from "@shared/util/serial-queue";

/**
 * The model that each workspace was last seen with, so that one that can't be reached after a start still shows what it
 * is. Only a comfort: what can't be kept or read is left out without a word.
 */
export function lastModels(directory: string, codec: SecureStringCodec) {
  const inTurn = createKeyedQueue();
  /** What the files hold, as far as this run knows: the model is read once a minute, and hardly ever changes. */
  const written = new Map<string, string>();
  const pathOf = (workspaceId: string) => join(directory, "zol-models", `${sha256(workspaceId)}.bin`);

  return {
    /** The identity is that of the connection that it came over: another account may be shown another model. */
    keep: (workspaceId: string, readIdentity: () => Promise<string>, model: ZolModel) =>
      inTurn(workspaceId, async () => {
        const identity = await readIdentity();
        const digest = sha256(JSON.stringify([identity, model]));
        if (written.get(workspaceId) === digest) return;
        await writeSealed(codec, pathOf(workspaceId), { identity, model });
        written.set(workspaceId, digest);
      }).catch(() => {}),

    forget: (workspaceId: string) =>
      inTurn(workspaceId, async () => {
        written.delete(workspaceId);
        await rm(pathOf(workspaceId), { force: true });
      }).catch(() => {}),

    /** Unchecked; undefined when none was kept over this connection. */
    async read(workspaceId: string, identity: string): Promise<unknown> {
      const kept = await readSealed(codec, pathOf(workspaceId)).catch(() => undefined);
      return isObject(kept) && kept.identity === identity ? kept.model : undefined;
    },
  };
}
