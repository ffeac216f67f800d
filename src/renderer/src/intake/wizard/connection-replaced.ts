import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { Unsubscribe } from "@shared/util/emitter";

const identityOf = (connection: HostedConnection | null) =>
  connection && connection.availability !== "disconnected" ? hostedIdentity(connection.binding) : null;

/**
 * Calls back once the workspace belongs to another account or service than before, or to none. Being offline, or having
 * to sign in again, changes nothing about that.
 */
export function onConnectionReplaced(workspaceId: string, listener: () => void): Unsubscribe {
  let before: string | null | undefined;

  async function compare() {
    const reply = await oruDesktop.hosted.status(workspaceId).catch(() => null);
    if (!reply?.ok) return;
    const identity = identityOf(reply.value);
    if (before !== undefined && identity !== before) listener();
    before = identity;
  }

  void compare();
  return oruDesktop.hosted.onChanged((changedId) => {
    if (changedId === workspaceId) void compare();
  });
}
