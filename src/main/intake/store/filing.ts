import { ensure } from "@main/records/zol-read-error";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { intakeReady } from "@shared/intake/item-rules";
import { changeBatch, itemOf, readBatch, writeBatch } from "./batches";
import type { IntakeStore } from "./database";

/** Begins to save a batch as the user saw it. `connection` is the one that its records would be sent over. */
export const beginSave = (
  store: IntakeStore,
  id: unknown,
  revision: unknown,
  connection: string,
): IntakeBatch =>
  changeBatch(store, id, (batch) => {
    const { active, paused, items } = batch;
    ensure(!active && !paused && revision === batch.revision && intakeReady(items), "conflict");
    const hasRecords = items.some(({ skipped, destination }) => !skipped && destination?.kind === "shared");
    ensure(!hasRecords || batch.connection === connection, "disconnected");
    batch.active = true;
  });

/** Takes up one document. */
export function beginFiling(store: IntakeStore, id: string, itemId: string): IntakeItem {
  const batch = readBatch(store, id);
  const item = itemOf(batch, itemId);
  item.status = "saving";
  writeBatch(store, batch);
  return item;
}

export function updateItem(
  store: IntakeStore,
  id: string,
  itemId: string,
  changes: Partial<IntakeItem>,
): void {
  const batch = readBatch(store, id);
  Object.assign(itemOf(batch, itemId), changes);
  writeBatch(store, batch);
}
