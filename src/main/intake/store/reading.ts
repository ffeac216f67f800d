import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { isLocked } from "@shared/intake/item-rules";
import { itemOf, readBatch, writeBatch } from "./batches";
import type { IntakeStore } from "./database";
import { appendAttachments, takeStaged } from "./staging";

interface ReadingStep {
  index: number;
  item: IntakeItem;
}

/** What one reading of a document found; an absent error or preview is removed. */
export type Findings = Partial<
  Pick<
    IntakeItem,
    | "text"
    | "fields"
    | "preview"
    | "extraction"
    | "category"
    | "destination"
    | "suggestion"
    | "duplicate"
    | "privateDuplicateId"
    | "error"
  >
>;

/** Takes up the next document that the analysis may work on; null when there is none left. */
export function beginReading(store: IntakeStore, id: string, from: number): ReadingStep | null {
  const batch = readBatch(store, id);
  const index = batch.items.findIndex(
    (item, position) => position >= from && item.mime !== "" && !isLocked(item),
  );
  const item = batch.items[index];
  if (!item) return null;
  item.status = "reading";
  delete item.error;
  writeBatch(store, batch);
  // An analysis that was paused may have left some.
  takeStaged(store, item.id);
  return { index, item };
}

/** Stores what was found, with the attachments that were staged for the document. */
export function finishReading(
  store: IntakeStore,
  id: string,
  itemId: string,
  findings: Findings,
): IntakeBatch {
  const batch = readBatch(store, id);
  const item = itemOf(batch, itemId);
  Object.assign(item, findings, { status: "review" });
  if (!appendAttachments(store, batch, item)) item.extraction = "partial";
  writeBatch(store, batch);
  return batch;
}
