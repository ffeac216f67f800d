import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedBinding, HostedConnection } from "@shared/hosted/hosted-workspace";

/** Whether to offer writes to a store; `binding` is that of its snapshot, which a local store doesn't have. */
export function canEditHostedContent(
  binding: HostedBinding | undefined,
  connection: HostedConnection | null,
): boolean {
  if (!binding) return true;
  if (connection?.availability !== "connected") return false;
  const personal = binding.visibility === "personal";
  const granted = personal ? connection.personal : connection.binding;
  return (
    granted !== undefined &&
    hostedIdentity(granted) === hostedIdentity(binding) &&
    connection.capabilities.includes(personal ? "content:personal" : "content:write")
  );
}
