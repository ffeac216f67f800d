// The page imports this too, and of this form of zod it loads only what is used.
import * as z from "zod/mini";
import type { BlueprintVersion } from "./blueprint-version";

const MAX_ID_LENGTH = 255;

const isHttpsOrigin = (text: string) =>
  text.startsWith("https://") && URL.canParse(text) && new URL(text).origin === text;

const hostedId = z.string().check(z.minLength(1), z.maxLength(MAX_ID_LENGTH));

const hostedBinding = z.object({
  origin: z.string().check(z.refine(isHttpsOrigin)),
  accountId: hostedId,
  workspaceId: hostedId,
  contentAuthorityId: hostedId,
  visibility: z.enum(["agency", "personal"]),
});

/** Which workspace of the hosted service a local workspace stands for. */
export type HostedBinding = z.infer<typeof hostedBinding>;

export interface NamedHostedWorkspace {
  binding: HostedBinding;
  workspaceName: string;
}

/** What the hosted service reports of a connected workspace. */
export interface HostedConnection extends NamedHostedWorkspace {
  workspaceSlug?: string;
  availability:
    | "connected"
    | "offline"
    | "sign-in-again"
    | "access-removed"
    | "access-denied"
    | "disconnected";
  blueprintVersion?: BlueprintVersion;
  /** The workspace of the record service, when it has records. */
  zol?: { authorityId: string; workspaceId: string };
  /** The personal space of the same account. */
  personal?: HostedBinding;
}

export interface HostedCatalogEntry {
  workspaceId: string;
  connection: HostedConnection;
}

export function validHostedBinding(value: unknown): value is HostedBinding {
  return hostedBinding.safeParse(value).success;
}
