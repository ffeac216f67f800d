/*
 * Sends a batch of memories to the hosted service in one request and turns the reply into a
 * receipt. The batch size is checked first, then each record is trimmed and checked while the body
 * is built, so one bad record throws before anything is sent. The push succeeds only if the
 * reply's count equals the number of records.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { MAX_MEMORY_LENGTH } from "@shared/comms/account-requests";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { listOf, recordOf } from "@shared/util/loose";
import { type CommsMemoryRecord, MAX_PUSHED_RECORDS } from "./memory-record";

const MEMORY_PATH = "/api/v1/oru/personal-memory";

interface MemoryReceipt {
  count: number;
  memoryIds: unknown[];
}

function sentRecord({ value, kind = "comms", evidence, idempotencyKey }: CommsMemoryRecord) {
  const text = value.trim();
  if (!text || text.length > MAX_MEMORY_LENGTH) {
    throw new Error("Memory text must be between 1 and 4,000 characters.");
  }
  // Missing or empty evidence spreads to nothing, so the field is left out. Overlong evidence is
  // cut, whereas an overlong value has been refused above.
  return {
    value: text,
    kind,
    ...(evidence && { evidence: evidence.slice(0, MAX_MEMORY_LENGTH) }),
    idempotencyKey,
  };
}

/** Puts memories into the assistant's private memory, which the hosted service keeps. */
export class CommsMemoryPushService {
  constructor(private readonly hosted: HostedConnectionService) {}

  async push(records: CommsMemoryRecord[]): Promise<MemoryReceipt> {
    if (records.length === 0) return { count: 0, memoryIds: [] };
    if (records.length > MAX_PUSHED_RECORDS) {
      throw new Error("Push at most 100 reviewed records at a time.");
    }
    const body = { records: records.map(sentRecord) };
    const reply = await this.hosted.request(PERSONAL_CONTENT_WORKSPACE_ID, MEMORY_PATH, body);
    const { count, memories } = recordOf(recordOf(reply).data);
    if (count !== records.length || !Array.isArray(memories)) {
      throw new Error("Personal memory push returned an incomplete receipt.");
    }
    return { count, memoryIds: listOf(memories).map((memory) => recordOf(memory).id) };
  }
}
