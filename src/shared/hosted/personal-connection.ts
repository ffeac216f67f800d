import type { HostedConnection } from "./hosted-workspace";

/**
 * The connection that leads to the personal space: its own sign-in, or else that of the workspace. Who has signed out of
 * the personal space keeps nobody else from theirs.
 */
export function personalConnection(
  own: HostedConnection | null,
  workspace: HostedConnection | null,
): HostedConnection | null {
  if (!own || !workspace) return own ?? workspace;
  const isSameAccount =
    own.binding.origin === workspace.binding.origin && own.binding.accountId === workspace.binding.accountId;
  return own.availability === "disconnected" && !isSameAccount ? workspace : own;
}
