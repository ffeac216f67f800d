import { ensure } from "@main/records/zol-read-error";
import type { IntakeBatch, IntakeStatus } from "@shared/intake/intake-batch";
import { changeBatch, isFinished, readBatch, unfinishedIds, writeBatch } from "./batches";
import type { IntakeStore } from "./database";

function moveItems({ items }: IntakeBatch, from: IntakeStatus, to: IntakeStatus): void {
  for (const item of items) if (item.status === from) item.status = to;
}

/** Earlier versions kept the bytes a second time, in the request. Answers whether there were any. */
function dropRequestBytes({ items }: IntakeBatch): boolean {
  const holding = items.flatMap(({ request }) => (request?.contentBase64 ? [request] : []));
  for (const request of holding) delete request.contentBase64;
  return holding.length > 0;
}

/** What an earlier run of the application left unfinished waits for the user. */
export function recover(store: IntakeStore): void {
  for (const id of unfinishedIds(store)) {
    const batch = readBatch(store, id);
    const { active, paused, items } = batch;
    const hadBytes = dropRequestBytes(batch);
    const isInterrupted =
      active || (!paused && items.some(({ skipped, status }) => !skipped && status !== "saved"));
    if (isInterrupted) {
      Object.assign(batch, { active: false, paused: true });
      moveItems(batch, "reading", "queued");
      moveItems(batch, "saving", "failed");
    }
    // One that is finished was left by an earlier version, and is noted as such now.
    if (isInterrupted || hadBytes || isFinished(batch)) writeBatch(store, batch);
  }
}

export const resumeBatch = (
  store: IntakeStore,
  id: unknown,
  { ai, connection }: Pick<IntakeBatch, "ai" | "connection">,
): IntakeBatch =>
  changeBatch(store, id, (batch) => {
    ensure(!batch.active, "conflict");
    ensure(batch.owner === undefined || batch.connection === connection, "disconnected");
    Object.assign(batch, { ai, connection, active: true, paused: false });
  });

/** Nothing works on the batch any more, also where a full disk kept its end from being stored. */
export const pauseBatch = (store: IntakeStore, id: unknown): IntakeBatch =>
  changeBatch(store, id, (batch) => {
    Object.assign(batch, { active: false, paused: true });
    moveItems(batch, "reading", "review");
    moveItems(batch, "saving", "failed");
  });

/** The analysis or the save is over. */
export const settleBatch = (store: IntakeStore, id: string, paused: boolean): IntakeBatch =>
  changeBatch(store, id, (batch) => {
    Object.assign(batch, { active: false, paused: batch.paused || paused });
    moveItems(batch, "saving", "failed");
  });
