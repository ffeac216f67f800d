import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Call } from "./exchange";
import { insist } from "./refusal";
import type { Service } from "./service";

const records = z.strictObject({
  records: z.array(z.looseObject({ idempotencyKey: z.string().min(1) })).min(1),
});

/** The assistant's private memory of the account: one entry for each key, however often it is sent. */
export function remember({ accounts }: Service, { body }: Call) {
  const { success, data } = records.safeParse(body);
  insist(success);
  const memories = data.records.map((record) => {
    const known = accounts.get<{ id: string }>("memory", record.idempotencyKey);
    const memory = known ?? { ...record, id: `memory-${randomUUID().slice(0, 8)}` };
    accounts.set("memory", record.idempotencyKey, memory);
    return { id: memory.id };
  });
  return { count: memories.length, memories };
}
