import { ensure } from "@main/records/zol-read-error";
import type { IntakeReview } from "@shared/intake/channels";
import { validReview } from "@shared/intake/file-intake";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { isLocked } from "@shared/intake/item-rules";
import { isObject } from "@shared/util/guards";
import { changeBatch, itemOf } from "./batches";
import type { IntakeStore } from "./database";

const isReview = (input: unknown): input is IntakeReview =>
  isObject(input) &&
  Array.isArray(input.items) &&
  input.items.every(validReview) &&
  (input.ai === undefined || typeof input.ai === "boolean");

/** Takes over the user's decisions, one for each document. */
export function reviewBatch(store: IntakeStore, input: unknown): IntakeBatch {
  ensure(isReview(input));
  const { id, revision, items: edits, ai } = input;
  return changeBatch(store, id, (batch) => {
    const count = batch.items.length;
    const isComplete = edits.length === count && new Set(edits.map((edit) => edit.id)).size === count;
    ensure(!batch.active && revision === batch.revision && isComplete, "conflict");
    batch.ai = ai ?? batch.ai;
    for (const { id: itemId, name, category, destination, links, skipped, reuse } of edits) {
      const item = itemOf(batch, itemId);
      if (isLocked(item)) continue;
      if (category !== item.category) item.categoryChosen = true;
      Object.assign(item, { name, category, destination, links, skipped, reuse });
      // What was found in the other place says nothing about this one.
      if (destination?.kind === "shared") delete item.privateDuplicateId;
      else if (destination) item.duplicate = null;
    }
  });
}
