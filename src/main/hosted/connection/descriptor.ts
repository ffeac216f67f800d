import { validBlueprintVersion } from "@shared/hosted/blueprint-version";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import {
  type HostedBinding,
  type HostedConnection,
  validHostedBinding,
} from "@shared/hosted/hosted-workspace";
import { canonicalChange } from "@shared/util/canonical";
import { z } from "zod";
import { HostedError } from "../hosted-error";
import type { GrantTokens } from "./hosted-grant";

const id = z.string().min(1);
const binding = z.custom<HostedBinding>(validHostedBinding);

const descriptorReply = z.object({
  data: z.object({
    binding,
    workspaceName: z.string(),
    workspaceSlug: z
      .string()
      .regex(/^[a-z0-9-]{1,100}$/)
      .optional(),
    blueprintVersion: z.custom(validBlueprintVersion).optional(),
    renamePolicy: z.enum(["allowed", "reauthorize", "forbidden"]).optional(),
    accountLabel: z.string().max(300).optional(),
    accountEmail: z
      .string()
      // Against the form, a text that is far too long would be held for minutes.
      .max(320, { abort: true })
      .regex(/^[^\s@]+@[^\s@]+\.[^\s@]+$/)
      .optional(),
    capabilities: z.array(z.string().max(99)),
    storageAvailable: z.boolean(),
    availability: z.enum(["connected", "offline"]),
    personal: binding.nullish(),
    zol: z.object({ authorityId: id, workspaceId: id }).nullish(),
  }),
});

/** Always in this order, so that comparing texts is safe too. */
function inOrder(binding: HostedBinding): HostedBinding {
  const { origin, accountId, workspaceId, contentAuthorityId, visibility, ...others } = binding;
  return { origin, accountId, workspaceId, contentAuthorityId, visibility, ...others };
}

function belongsTo({ binding, personal }: HostedConnection, grant: GrantTokens): boolean {
  const isOfAccount = (other: HostedBinding) =>
    other.origin === grant.origin && other.accountId === grant.accountId;
  return (
    isOfAccount(binding) &&
    binding.workspaceId === grant.workspaceId &&
    binding.visibility === (grant.refreshToken ? "agency" : "personal") &&
    (!personal || (isOfAccount(personal) && personal.visibility === "personal"))
  );
}

export const hasRecords = ({ zol, capabilities }: HostedConnection): boolean =>
  Boolean(zol) && capabilities.includes("zol:read");

const isReady = (connection: HostedConnection) =>
  connection.binding.visibility === "agency"
    ? hasRecords(connection)
    : ["content:personal", "content:read"].every((scope) => connection.capabilities.includes(scope));

/** What the service reports of the connection, with all it sent, once it proves to be that of the grant. */
export function checkDescriptor(reply: unknown, grant: GrantTokens): HostedConnection {
  if (!descriptorReply.safeParse(reply).success) throw new HostedError("invalid");
  const { data } = reply as { data: HostedConnection };
  if (!belongsTo(data, grant)) throw new HostedError("invalid");
  if (data.availability === "connected" && !isReady(data)) throw new HostedError("workspace-not-ready");
  return {
    ...data,
    binding: inOrder(data.binding),
    ...(data.personal && { personal: inOrder(data.personal) }),
    availability: data.storageAvailable ? data.availability : "offline",
    checkedAt: Date.now(),
  };
}

/** Whether they say the same, whenever it was checked. */
export const isSameDescriptor = (before: HostedConnection, after: HostedConnection): boolean =>
  canonicalChange({ ...before, checkedAt: null }) === canonicalChange({ ...after, checkedAt: null });

/** Where it leads and what it allows. A lost network takes away neither. */
const essence = ({ binding, zol, availability }: HostedConnection) =>
  canonicalChange([
    hostedIdentity(binding),
    zol ?? null,
    availability === "offline" ? "connected" : availability,
  ]);

export const isOtherConnection = (before: HostedConnection, after: HostedConnection): boolean =>
  essence(before) !== essence(after);
