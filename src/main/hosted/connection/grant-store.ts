import { rm } from "node:fs/promises";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { sha256 } from "@main/util/digest";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { HostedError } from "../hosted-error";
import { readSealed, writeSealed } from "../sealed-file";
import type { HostedContext } from "./hosted-context";
import { type HostedGrant, isSignedOut, isStoredGrant } from "./hosted-grant";

const GRANTS_DIR = "hosted-connections";

const grantPath = ({ directory }: HostedContext, id: string) =>
  join(directory, GRANTS_DIR, `${sha256(id)}.bin`);

const writeInTurn = createKeyedQueue();

/** What the file says of the connection is old news until the service confirms it. */
export const unconfirmed = (grant: HostedGrant): HostedGrant => ({
  ...grant,
  connection: {
    ...grant.connection,
    availability: isSignedOut(grant) ? "disconnected" : "offline",
    storageAvailable: false,
    checkedAt: null,
  },
});

async function readGrant(context: HostedContext, id: string): Promise<HostedGrant | null> {
  const stored = await readSealed(context.codec, grantPath(context, id)).catch(() => {
    throw new HostedError("storage");
  });
  if (stored === undefined) return null;
  if (!isStoredGrant(stored)) throw new HostedError("storage");
  return unconfirmed(stored);
}

/**
 * Null without a sign-in. A grant that can't be read fails, each time it is asked for: the keyring may be unlocked
 * later, and until then nothing may take its place.
 */
export async function loadGrant(context: HostedContext, id: string): Promise<HostedGrant | null> {
  const state = context.connection(id);
  if (!state.grant) {
    const stored = await readGrant(context, id);
    // A sign-in may have ended during the read.
    state.grant ??= stored;
  }
  return state.grant;
}

/**
 * For a new sign-in or a sign-out. After the keyring was made anew, what its old key sealed is lost for good, and must
 * not keep the user out; while the keyring is only locked, this fails.
 */
export async function loadFormerGrant(context: HostedContext, id: string): Promise<HostedGrant | null> {
  try {
    return await loadGrant(context, id);
  } catch {
    await context.codec.decrypt(await context.codec.encrypt(id));
    return null;
  }
}

export function removeGrant(context: HostedContext, id: string): Promise<void> {
  const path = grantPath(context, id);
  return writeInTurn(path, () => rm(path, { force: true }));
}

/** Holds from the moment of the call, so that nothing that happens during the write builds on the old grant. */
export async function storeGrant(context: HostedContext, id: string, grant: HostedGrant): Promise<void> {
  const state = context.connection(id);
  const previous = state.grant;
  state.grant = grant;
  const path = grantPath(context, id);
  try {
    await writeInTurn(path, () => writeSealed(context.codec, path, grant));
  } catch (error) {
    if (state.grant === grant) state.grant = previous;
    // The keyring names itself.
    if (error instanceof HostedError) throw error;
    appLog.warn("hosted", "Could not save a sign-in", error);
    throw new HostedError("disk");
  }
}

export async function readDescriptor(context: HostedContext, id: string): Promise<HostedConnection | null> {
  const grant = await loadGrant(context, id);
  return grant && structuredClone(grant.connection);
}

export async function readIdentity(context: HostedContext, id: string): Promise<string | null> {
  const grant = await loadGrant(context, id);
  return grant && hostedIdentity(grant.connection.binding);
}
