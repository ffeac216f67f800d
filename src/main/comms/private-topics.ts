import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";

/** Topics are the user's own: they are shown only in the connected personal workspace that asked for them. */
export function assertPrivateTopicAccess(
  connection: HostedConnection,
  expected: HostedConnection,
  activeWorkspaceId: string | null,
  workspaceId: string,
): void {
  const { binding, availability, capabilities } = connection;
  const isAllowed =
    activeWorkspaceId === workspaceId &&
    hostedIdentity(binding) === hostedIdentity(expected.binding) &&
    binding.visibility === "personal" &&
    availability === "connected" &&
    capabilities.includes("content:personal");
  if (!isAllowed) throw new Error("Open your connected personal workspace to use private topics");
}
