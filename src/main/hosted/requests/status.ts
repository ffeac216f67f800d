/*
 * Asks the hosted service how a connection stands and brings the stored grant in line with the
 * reply. A checked reply goes to adopt, which either refreshes the descriptor in memory or stores
 * the grant and announces the change. Both functions work on the state that the context keeps per
 * id, and its read counter decides whose reply counts.
 */
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { checkDescriptor, isOtherConnection, isSameDescriptor } from "../connection/descriptor";
import { loadGrant, readDescriptor, storeGrant } from "../connection/grant-store";
import { type HostedContext, pinConnection } from "../connection/hosted-context";
import { type HostedGrant, isSignedOut } from "../connection/hosted-grant";
import { CONNECTION_PATH } from "../exchange";
import { HostedError } from "../hosted-error";
import { request } from "./request";

async function adopt(
  context: HostedContext,
  id: string,
  grant: HostedGrant,
  connection: HostedConnection,
): Promise<void> {
  const state = context.connection(id);
  const before = grant.connection;
  // An equal descriptor costs neither a write nor a notification.
  if (isSameDescriptor(before, connection)) {
    state.grant = { ...grant, connection };
    return;
  }
  if (hostedIdentity(before.binding) !== hostedIdentity(connection.binding)) state.generation++;
  await storeGrant(context, id, { ...grant, connection });
  context.changed(id, { connection: isOtherConnection(before, connection) });
}

/** Asks the service how the connection stands. Without an answer, what is known is the answer. */
export async function readStatus(context: HostedContext, id: string): Promise<HostedConnection | null> {
  const state = context.connection(id);
  const grant = await loadGrant(context, id);
  if (!grant || isSignedOut(grant) || state.isRenaming) return readDescriptor(context, id);

  // If two calls overlap and take 4 and 5, the reply to 4 finds the counter at 5 and is dropped,
  // whichever arrives first.
  const read = ++state.statusReads;
  const checkConnection = pinConnection(context, id);
  try {
    const reply = await request(context, id, CONNECTION_PATH);
    checkConnection();
    // The tokens may have been renewed for this very request.
    if (read === state.statusReads && state.grant) {
      await adopt(context, id, state.grant, checkDescriptor(reply, state.grant));
    }
  } catch (error) {
    // A HostedError falls through to the known descriptor; other errors reach the caller.
    if (!(error instanceof HostedError)) throw error;
  }
  return readDescriptor(context, id);
}
