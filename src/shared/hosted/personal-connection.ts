import type { HostedBinding, HostedConnection } from "./hosted-workspace";

export const isSameAccount = (one: HostedBinding, other: HostedBinding): boolean =>
  one.origin === other.origin && one.accountId === other.accountId;

/**
 * The connection that leads to the personal space: its own sign-in, or else that of the workspace. Who has signed out of
 * the personal space keeps nobody else from theirs.
 */
export function personalConnection(
  own: HostedConnection | null,
  workspace: HostedConnection | null,
): HostedConnection | null {
  if (!own || !workspace) return own ?? workspace;
  const isOthers = !isSameAccount(own.binding, workspace.binding);
  return own.availability === "disconnected" && isOthers ? workspace : own;
}
