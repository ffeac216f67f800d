import { ensure } from "@main/records/zol-read-error";
import type { IntakeBatch, IntakeStatus } from "@shared/intake/intake-batch";
import { changeBatch, isFinished, readBatch, writeBatch } from "./batches";
import type { IntakeStore } from "./database";
import { firstCategory } from "./staging";

/** In bytes. Unfinished batches, which hold texts and small pictures, seldom come near it. */
const RECOVERED_AT_ONCE = 32 * 1024 * 1024;

function moveItems({ items }: IntakeBatch, from: IntakeStatus, to: IntakeStatus): void {
  for (const item of items) if (item.status === from) item.status = to;
}

/** Earlier versions kept the bytes a second time, in the request. Answers whether there were any. */
function dropRequestBytes({ items }: IntakeBatch): boolean {
  const holding = items.flatMap(({ request }) => (request?.contentBase64 ? [request] : []));
  for (const request of holding) delete request.contentBase64;
  return holding.length > 0;
}

/** Earlier versions didn't note which types the user has chosen, so any that they may have is kept. Answers whether it was one. */
function noteChosenTypes({ items }: IntakeBatch): boolean {
  const unnoted = items.filter(({ categoryChosen }) => categoryChosen === undefined);
  for (const item of unnoted) item.categoryChosen = item.category !== firstCategory(item.originalName);
  return unnoted.length > 0;
}

/** What an earlier run of the application left unfinished waits for the user. Answers whether it is that. */
function recoverBatch(store: IntakeStore, id: string): boolean {
  const batch = readBatch(store, id);
  const { active, paused, items } = batch;
  const hadBytes = dropRequestBytes(batch);
  const lackedNotes = noteChosenTypes(batch);
  const isInterrupted =
    active || (!paused && items.some(({ skipped, status }) => !skipped && status !== "saved"));
  if (isInterrupted) {
    Object.assign(batch, { active: false, paused: true });
    moveItems(batch, "reading", "queued");
    moveItems(batch, "saving", "failed");
  }
  // One that is finished was left by an earlier version, and is noted as such now.
  if (isInterrupted || hadBytes || lackedNotes || isFinished(batch)) writeBatch(store, batch);
  return !isFinished(batch);
}

/**
 * Looks at the batches that aren't known to be finished. Earlier versions noted none as finished and kept their bytes in
 * them, so there may be gigabytes: what is too much is left to `recoverNext`, behind the first answer.
 */
export function recover(store: IntakeStore): void {
  const { db, left } = store;
  const found = db
    .prepare<[], { id: string; size: number }>(`
      SELECT id, octet_length(data) AS size FROM batches
      WHERE id NOT IN (SELECT id FROM finished_batches) ORDER BY rowid DESC
    `)
    .all();
  let room = RECOVERED_AT_ONCE;
  for (const { id, size } of found) {
    if (size > room) {
      left.add(id);
      continue;
    }
    room -= size;
    db.transaction(recoverBatch).immediate(store, id);
  }
}

/** Looks at one more. Answers whether the lists have it from now on; null when none was left. */
export function recoverNext(store: IntakeStore): boolean | null {
  const [id] = store.left;
  if (id === undefined) return null;
  // Should this fail, the lists have it as it is.
  store.left.delete(id);
  return recoverBatch(store, id);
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
