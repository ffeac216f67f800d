/*
 * Stores a batch of memory entries in the account state, each under its idempotency key, and
 * answers with one id for each record sent. The whole batch is parsed before the first write, so
 * one bad record refuses all.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Call } from "./exchange";
import { insist } from "./refusal";
import type { Service } from "./service";

const text = z.string().min(1).max(4_000);

const records = z.strictObject({
  records: z
    .array(
      z.strictObject({
        value: text.refine((value) => value.trim() === value),
        kind: z.string().min(1),
        evidence: text.optional(),
        idempotencyKey: z.string().min(1).max(200),
      }),
    )
    .min(1)
    .max(100),
});

export type Memory = z.output<typeof records>["records"][number] & { id: string };

/** The assistant's private memory of the account: one entry for each key, however often it is sent. */
export function remember({ accounts }: Service, { body }: Call) {
  const { success, data } = records.safeParse(body);
  insist(success);
  const memories = data.records.map((record) => {
    // The first entry under a key stays: sending the key again with another value gives back the
    // old id and keeps the old value.
    const known = accounts.get<Memory>("memory", record.idempotencyKey);
    const memory = known ?? { ...record, id: `memory-${randomUUID().slice(0, 8)}` };
    accounts.set("memory", record.idempotencyKey, memory);
    return { id: memory.id };
  });
  return { count: memories.length, memories };
}
