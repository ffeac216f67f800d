// The page imports this too, and of this form of zod it loads only what is used.
import * as z from "zod/mini";
import type { BlueprintVersion } from "./blueprint-version";

const MAX_ID_LENGTH = 255;

/** The text of an origin and nothing else: no path, user name or closing slash. */
export const isHttpsOrigin = (text: string) =>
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

export type HostedAvailability =
  "connected" | "offline" | "sign-in-again" | "access-removed" | "access-denied" | "disconnected";

/** What the hosted service reports of a connected workspace. */
export interface HostedConnection extends NamedHostedWorkspace {
  workspaceSlug?: string;
  availability: HostedAvailability;
  /** Whether the service can reach the workspace's pages and files. */
  storageAvailable: boolean;
  /** When the service last confirmed all this, in milliseconds; null when it has not since the start. */
  checkedAt: number | null;
  /** The scopes that the sign-in was granted. */
  capabilities: string[];
  /** Absent from services that can't rename. */
  renamePolicy?: "allowed" | "reauthorize" | "forbidden";
  accountLabel?: string;
  accountEmail?: string;
  blueprintVersion?: BlueprintVersion;
  /** The workspace of the record service, when it has records. */
  zol?: { authorityId: string; workspaceId: string };
  /** The personal space of the same account. */
  personal?: HostedBinding;
  /** The host's own word: the workspace is signed out, and shows again what lies in its folder. */
  showsOwnContent?: boolean;
}

export interface HostedCatalogEntry {
  workspaceId: string;
  connection: HostedConnection;
}

export function validHostedBinding(value: unknown): value is HostedBinding {
  return hostedBinding.safeParse(value).success;
}
