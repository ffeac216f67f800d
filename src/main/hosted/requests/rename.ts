/*
 * Renames a hosted workspace at the service, then stores the new name in the local grant. Input,
 * sign-in and permission are checked first; `isRenaming` in the connection's shared state admits
 * one rename at a time, and is cleared however it ends.
 */
import type { WorkspaceRename } from "@shared/hosted/hosted-requests";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { isObject } from "@shared/util/guards";
import { z } from "zod";
import { loadGrant, storeGrant } from "../connection/grant-store";
import { type HostedContext, pinConnection } from "../connection/hosted-context";
import { type HostedGrant, isSignedOut } from "../connection/hosted-grant";
import { RENAME_PATH } from "../exchange";
import { HostedError } from "../hosted-error";
import { request } from "./request";

const MAX_NAME_LENGTH = 180;
const MAX_EXPECTED_NAME_LENGTH = 300;

const workspaceRename = z.strictObject({
  name: z.string().refine((name) => name.trim() && name.trim().length <= MAX_NAME_LENGTH),
  expectedName: z.string().min(1).max(MAX_EXPECTED_NAME_LENGTH),
  requestId: z.string().regex(/^[0-9a-f-]{36}$/),
});

function checkAllowed({ connection }: HostedGrant): void {
  const { renamePolicy, capabilities } = connection;
  // Comes first, since without a policy nothing tells whether renaming is permitted at all.
  if (!renamePolicy) throw new HostedError("server-update-required");
  if (renamePolicy === "forbidden") throw new HostedError("rename-forbidden");
  if (!capabilities.includes("workspaces:rename")) throw new HostedError("sign-in-again");
}

async function sendRename(
  context: HostedContext,
  id: string,
  { name, expectedName, requestId }: WorkspaceRename,
): Promise<HostedConnection> {
  const checkConnection = pinConnection(context, id);
  const reply = await request(context, id, RENAME_PATH, { name, expectedName }, requestId);
  checkConnection();
  // Read after the reply, because the grant may have been replaced during the request and storing
  // an older copy would undo that.
  const { grant } = context.connection(id);
  if (!grant) throw new HostedError("disconnected");
  const renamed = isObject(reply) && isObject(reply.data) ? reply.data : {};
  // The reply must confirm this workspace and exactly the name sent, or nothing is stored.
  if (renamed.workspaceId !== grant.workspaceId || renamed.name !== name) throw new HostedError("invalid");
  const connection = { ...grant.connection, workspaceName: name };
  await storeGrant(context, id, { ...grant, connection });
  return structuredClone(connection);
}

export async function renameWorkspace(
  context: HostedContext,
  id: string,
  input: unknown,
): Promise<HostedConnection> {
  const wish = workspaceRename.safeParse(input).data;
  if (!wish) throw new HostedError("invalid");
  const grant = await loadGrant(context, id);
  if (!grant || isSignedOut(grant)) throw new HostedError("disconnected");
  checkAllowed(grant);
  const state = context.connection(id);
  // No await lies between this test and setting the flag, so two calls can't both pass.
  if (state.isRenaming) throw new HostedError("rename-conflict");

  state.isRenaming = true;
  // A status read that overlaps the rename may still carry the old name.
  state.statusReads++;
  try {
    // Trimmed before sending, as the reply is compared with it: " Team " goes out as "Team".
    return await sendRename(context, id, { ...wish, name: wish.name.trim() });
  } finally {
    // Raised again for status reads that began while the rename was under way.
    state.statusReads++;
    state.isRenaming = false;
    context.changed(id, { connection: false });
  }
}
