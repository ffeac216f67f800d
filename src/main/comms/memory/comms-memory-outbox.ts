import { randomUUID } from "node:crypto";
import { rm } from "node:fs/promises";
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { readSealed, writeSealed } from "@main/hosted/sealed-file";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { MAX_MEMORY_LENGTH } from "@shared/comms/account-requests";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { isObject } from "@shared/util/guards";
import { createSerialQueue } from "@shared/util/serial-queue";
import { z } from "zod";
import type { CommsMemoryPushService } from "./comms-memory-push-service";
import { type CommsMemoryRecord, MAX_PUSHED_RECORDS } from "./memory-record";

const VERSION = 1;

const storedEntry = z.object({
  id: z.string(),
  records: z
    .array(z.object({ value: z.string().min(1).max(MAX_MEMORY_LENGTH), idempotencyKey: z.string().min(1) }))
    .min(1)
    .max(MAX_PUSHED_RECORDS),
});

interface CommsMemoryOutboxEntry {
  id: string;
  createdAt: string;
  /** Whose memory the user meant; nobody else's ever gets it. */
  identity: string;
  records: CommsMemoryRecord[];
}

const isEntry = (value: unknown): value is CommsMemoryOutboxEntry => storedEntry.safeParse(value).success;

/** Memories that the service could not take yet. The encrypted file is the queue, so it outlives the application. */
export class CommsMemoryOutbox {
  private readonly inTurn = createSerialQueue();
  private flushing: Promise<{ pushed: number; remaining: number }> | undefined;

  constructor(
    private readonly path: string,
    private readonly codec: SecureStringCodec,
    private readonly memories: CommsMemoryPushService,
    private readonly hosted: HostedConnectionService,
  ) {}

  load(): Promise<CommsMemoryOutboxEntry[]> {
    return this.inTurn(() => this.read());
  }

  /** `identity` is that of the personal connection when the user approved. Answers how many entries wait now. */
  async enqueue(records: CommsMemoryRecord[], identity: string): Promise<number> {
    if (records.length === 0 || records.length > MAX_PUSHED_RECORDS) {
      throw new Error("Queue between 1 and 100 reviewed records.");
    }
    const entry = { id: randomUUID(), createdAt: new Date().toISOString(), identity, records };
    return this.edit((entries) => [...entries, entry]);
  }

  /** Sends what waits, the oldest first, and stops at the first failure. A call during a flush joins it. */
  flush(): Promise<{ pushed: number; remaining: number }> {
    this.flushing ??= this.sendAll().finally(() => {
      this.flushing = undefined;
    });
    return this.flushing;
  }

  private async sendAll() {
    for (let pushed = 0; ; pushed += 1) {
      const { entry, waiting } = await this.inTurn(() => this.next());
      if (!entry || !(await this.send(entry))) return { pushed, remaining: waiting };
    }
  }

  /** The entries of another account wait for it to sign in again, without holding up the rest. */
  private async next() {
    const entries = await this.read();
    const identity = entries.length > 0 && (await this.hosted.identity(PERSONAL_CONTENT_WORKSPACE_ID));
    return { entry: entries.find((entry) => entry.identity === identity), waiting: entries.length };
  }

  private async send({ id, records }: CommsMemoryOutboxEntry): Promise<boolean> {
    try {
      await this.memories.push(records);
    } catch {
      return false;
    }
    await this.edit((entries) => entries.filter((entry) => entry.id !== id));
    return true;
  }

  private edit(change: (entries: CommsMemoryOutboxEntry[]) => CommsMemoryOutboxEntry[]): Promise<number> {
    return this.inTurn(async () => {
      const entries = change(await this.read());
      if (entries.length === 0) await rm(this.path, { force: true });
      else await writeSealed(this.codec, this.path, { version: VERSION, entries });
      return entries.length;
    });
  }

  private async read(): Promise<CommsMemoryOutboxEntry[]> {
    const stored = await readSealed(this.codec, this.path).catch((cause: unknown) => {
      throw new Error("The private memory outbox could not be read.", { cause });
    });
    if (stored === undefined) return [];
    if (!isObject(stored) || stored.version !== VERSION || !Array.isArray(stored.entries)) {
      throw new Error("The private memory outbox is invalid.");
    }
    return stored.entries.filter(isEntry);
  }
}
