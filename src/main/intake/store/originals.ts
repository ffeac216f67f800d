import { ZolReadError } from "@main/records/zol-read-error";
import { itemOf, readBatch } from "./batches";
import type { IntakeStore } from "./database";

/** The bytes of a document as it was handed in. */
export function original({ db }: IntakeStore, itemId: string): Buffer {
  const bytes = db.prepare<[string], Buffer>("SELECT bytes FROM originals WHERE id = ?").pluck().get(itemId);
  if (!bytes) throw new ZolReadError("unavailable");
  return bytes;
}

/** The same, as the page and the service of records take them. */
export function encodedOriginal(
  store: IntakeStore,
  id: unknown,
  itemId: unknown,
): { mime: string; contentBase64: string } {
  const item = itemOf(readBatch(store, id), itemId);
  return { mime: item.mime, contentBase64: original(store, item.id).toString("base64") };
}
