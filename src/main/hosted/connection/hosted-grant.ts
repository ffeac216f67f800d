import { sha256 } from "@main/util/digest";
import { HOSTED_TOKEN_PREFIXES } from "@main/util/outside-addresses";
import { type HostedConnection, validHostedBinding } from "@shared/hosted/hosted-workspace";
import { z } from "zod";
import { HostedError } from "../hosted-error";

const tokenOf = (prefix: string, length: number) =>
  z.string().regex(new RegExp(`^${prefix}_(?:live|test)_[A-Za-z0-9]{${length}}$`));

const accessToken = tokenOf(HOSTED_TOKEN_PREFIXES.access, 32);
const refreshToken = tokenOf(HOSTED_TOKEN_PREFIXES.refresh, 48);
const date = z.string().refine((text) => !Number.isNaN(Date.parse(text)));
const named = z.object({ id: z.string().min(1) });

const tokenReply = z.object({
  data: z.discriminatedUnion("connectionType", [
    z.object({
      connectionType: z.literal("workspace"),
      token: accessToken,
      refreshToken,
      expiresAt: date,
      refreshExpiresAt: date,
      user: named,
      workspace: named,
    }),
    z.object({ connectionType: z.literal("personal"), token: accessToken, expiresAt: date, user: named }),
  ]),
});

const grantTokens = z.object({
  origin: z.string(),
  /** Empty after a sign-out, like the next one. */
  token: z.union([accessToken, z.literal("")]),
  /** Empty for a personal sign-in too, which can't be refreshed. */
  refreshToken: z.union([refreshToken, z.literal("")]),
  expiresAt: date,
  refreshExpiresAt: date,
  accountId: z.string(),
  workspaceId: z.string(),
});

export type GrantTokens = z.infer<typeof grantTokens>;

/** A sign-in, as it is kept: what it may do, and where it leads. */
export interface HostedGrant extends GrantTokens {
  connection: HostedConnection;
}

/** One id for each user, the same at every sign-in. */
const personalWorkspaceId = (userId: string) => sha256(JSON.stringify(["oru-content/1", "personal", userId]));

export function readTokenReply(reply: unknown, origin: string): GrantTokens {
  const { data } = tokenReply.safeParse(reply);
  if (!data) throw new HostedError("invalid");
  const granted = data.data;
  const { token, expiresAt, user } = granted;
  const common = { origin, token, expiresAt, accountId: user.id };
  if (granted.connectionType === "personal") {
    const workspaceId = personalWorkspaceId(user.id);
    return { ...common, refreshToken: "", refreshExpiresAt: expiresAt, workspaceId };
  }
  const { refreshToken, refreshExpiresAt, workspace } = granted;
  return { ...common, refreshToken, refreshExpiresAt, workspaceId: workspace.id };
}

export const isSignedOut = ({ connection }: HostedGrant): boolean =>
  connection.availability === "disconnected";

/** Whether a grant read from its file is whole, and its tokens belong to the connection it names. */
export function isStoredGrant(value: unknown): value is HostedGrant {
  if (!grantTokens.safeParse(value).success) return false;
  const grant = value as HostedGrant;
  const binding = grant.connection?.binding;
  if (!validHostedBinding(binding)) return false;
  if (!(["origin", "accountId", "workspaceId"] as const).every((part) => grant[part] === binding[part])) {
    return false;
  }
  if (!grant.token) return isSignedOut(grant) && !grant.refreshToken;
  return (grant.refreshToken !== "") === (binding.visibility === "agency");
}
