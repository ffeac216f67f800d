import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { CommsBridge } from "../comms-bridge";
import { envelope } from "../comms-call";
import type { CommsOwnerGuard } from "../owner-guard";
import type { CommsMemoryOutbox } from "./comms-memory-outbox";
import type { CommsMemoryPushService } from "./comms-memory-push-service";
import { prepareMemoryPush } from "./conversation-memories";

/** Refusals that pass by themselves or with a new sign-in. */
const PASSING = ["offline", "sign-in-again", "workspace-not-ready", "server-update-required"];
/** The page offers to reconnect when it reads this. */
const RECONNECT = "Reconnect personal access to remember in Sefa";

interface MemoryServices {
  bridge: Pick<CommsBridge, "request">;
  hosted: HostedConnectionService;
  guard: CommsOwnerGuard;
  memories: CommsMemoryPushService;
  outbox: CommsMemoryOutbox;
}

/** Sends the messages that the user picked to the assistant's memory, or queues them while the service can't take them. */
export async function rememberMessages(
  { bridge, hosted, guard, memories, outbox }: MemoryServices,
  conversationId: string,
  messageIds: string[],
  seen?: string[],
): Promise<CommsEnvelope> {
  const connection = await hosted.descriptor(PERSONAL_CONTENT_WORKSPACE_ID);
  if (!connection?.capabilities.includes("assistant:write")) throw new Error(RECONNECT);
  // The personal space has a sign-in of its own, which may be somebody else's.
  await guard.assert(connection.binding.accountId);
  const identity = hostedIdentity(connection.binding);
  const records = await prepareMemoryPush(bridge, conversationId, messageIds, seen);
  // Reading may take a while, and the user meant the account of before.
  if ((await hosted.identity(PERSONAL_CONTENT_WORKSPACE_ID)) !== identity) throw new Error(RECONNECT);

  try {
    return envelope("memory_pushed", await memories.push(records));
  } catch (error) {
    if (!(error instanceof HostedError) || !PASSING.includes(error.code)) throw error;
    const queued = await outbox.enqueue(records, identity);
    void outbox.flush().catch(() => {});
    return envelope("memory_queued", { count: records.length, queued });
  }
}
