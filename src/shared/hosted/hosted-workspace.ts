import { z } from "zod";

const MAX_ID_LENGTH = 255;

const isHttpsOrigin = (text: string) =>
  text.startsWith("https://") && URL.canParse(text) && new URL(text).origin === text;

const hostedId = z.string().min(1).max(MAX_ID_LENGTH);

const hostedBinding = z.object({
  origin: z.string().refine(isHttpsOrigin),
  accountId: hostedId,
  workspaceId: hostedId,
  contentAuthorityId: hostedId,
  visibility: z.enum(["agency", "personal"]),
});

/** Which workspace of the hosted service a local workspace stands for. */
export type HostedBinding = z.infer<typeof hostedBinding>;

/** What the hosted service reports of a connected workspace. */
export interface HostedConnection {
  binding: HostedBinding;
  workspaceName: string;
}

export function validHostedBinding(value: unknown): value is HostedBinding {
  return hostedBinding.safeParse(value).success;
}

/** Two bindings are the same hosted workspace exactly when their identities are equal. */
export function hostedIdentity(binding: HostedBinding): string {
  const { origin, accountId, workspaceId, contentAuthorityId, visibility } = binding;
  return JSON.stringify([origin, accountId, workspaceId, contentAuthorityId, visibility]);
}
