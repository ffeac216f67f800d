import { rm } from "node:fs/promises";
import { join } from "node:path";
import { readSealed } from "@main/hosted/sealed-file";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { createFileAtomic } from "@main/storage/atomic-write";
import { sha256 } from "@main/util/digest";
import { pathExists } from "@main/util/path-exists";
import { dateText, familyKey } from "@shared/records/family-records";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import { ensure, ZolReadError } from "../../zol-read-error";

const pendingCommand = z.object({
  requestId: familyKey,
  createdAt: dateText,
  /** Whole, so that it can be sent again. */
  command: z.unknown(),
});

type PendingCommand = z.infer<typeof pendingCommand>;

const validPendingCommand = accepts(pendingCommand);

/**
 * The one command of a household whose outcome is open. Its file is encrypted, survives the application, and belongs to
 * the hosted connection, so that all workspaces with that connection share it.
 */
export function pendingCommands(folder: string, codec: SecureStringCodec) {
  const pathOf = (identity: string) => join(folder, `${sha256(identity)}.bin`);

  async function read(identity: string): Promise<PendingCommand | null> {
    const pending = await readSealed(codec, pathOf(identity)).catch(() => null);
    if (pending === undefined) return null;
    ensure(validPendingCommand(pending), "storage");
    return pending;
  }

  return {
    read,

    /** Never takes the place of another one: of two commands at the same time only one goes on. */
    async write(identity: string, command: { requestId: string }): Promise<void> {
      const path = pathOf(identity);
      const { requestId } = command;
      const pending: PendingCommand = { requestId, createdAt: new Date().toISOString(), command };
      try {
        await createFileAtomic(path, await codec.encrypt(JSON.stringify(pending)));
      } catch {
        throw new ZolReadError((await pathExists(path)) ? "review-required" : "storage");
      }
    },

    /** Leaves a later command alone. */
    async clear(identity: string, requestId: string): Promise<void> {
      const pending = await read(identity);
      if (pending?.requestId === requestId) await rm(pathOf(identity), { force: true });
    },
  };
}
