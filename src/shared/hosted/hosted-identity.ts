// Apart from the schemas, which would bring their library into the page's first load.
import type { HostedBinding } from "./hosted-workspace";

/** Two bindings are the same hosted workspace exactly when their identities are equal. */
export function hostedIdentity(binding: HostedBinding): string {
  const { origin, accountId, workspaceId, contentAuthorityId, visibility } = binding;
  return JSON.stringify([origin, accountId, workspaceId, contentAuthorityId, visibility]);
}
