import { randomUUID } from "node:crypto";
import { ensure } from "@main/records/zol-read-error";
import { sha256 } from "@main/util/digest";
import { INTAKE_LIMITS, type IntakeDestination, type IntakeFile } from "@shared/intake/file-intake";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { writeBatch } from "./batches";
import type { IntakeStore, StagedFile } from "./database";
import { source } from "./uploaded-file";

const sizeOf = (items: { size: number }[]): number => items.reduce((sum, { size }) => sum + size, 0);

/** Checks a document and keeps it until its owner, a batch or an e-mail, is stored with all of them. */
export function stage({ staged }: IntakeStore, owner: string, file: IntakeFile): void {
  const files = staged.get(owner) ?? [];
  const { name, bytes, mime } = source(file);
  const size = bytes.length + files.reduce((sum, each) => sum + each.bytes.length, 0);
  ensure(size <= INTAKE_LIMITS.batch);
  staged.set(owner, [...files, { name, bytes, mime }]);
}

export function takeStaged({ staged }: IntakeStore, owner: string): StagedFile[] {
  const files = staged.get(owner) ?? [];
  staged.delete(owner);
  return files;
}

/** The type of a document until one is suggested or chosen. */
export const firstCategory = (name: string) => (name.endsWith(".eml") ? "email" : "other");

/** Adds a document to the batch. Its bytes are stored at once, and the batch by the caller. */
function append(
  { db }: IntakeStore,
  batch: IntakeBatch,
  { name, bytes, mime }: StagedFile,
  digest: string,
  { destination, parentId }: { destination: IntakeDestination | null; parentId?: string },
): void {
  const isAttachment = parentId !== undefined;
  const item: IntakeItem = {
    id: randomUUID(),
    name,
    originalName: name,
    digest,
    size: bytes.length,
    mime,
    category: firstCategory(name),
    categoryChosen: false,
    ...(mime ? { status: "queued" } : { status: "failed", error: "invalid-file" }),
    extraction: "pending",
    text: "",
    fields: [],
    destination,
    links: [],
    skipped: isAttachment,
    duplicate: null,
    reuse: false,
    ...(isAttachment && { optional: true, parentId }),
  };
  db.prepare("INSERT INTO originals (id, bytes) VALUES (?, ?)").run(item.id, bytes);
  batch.items.push(item);
}

/** Makes a batch of what was staged for it; it is being analysed from the beginning. */
export function startBatch(
  store: IntakeStore,
  header: Pick<IntakeBatch, "id" | "workspaceId" | "ai" | "owner" | "connection">,
  destination: IntakeDestination | null,
): IntakeBatch {
  const batch = {
    ...header,
    createdAt: Date.now(),
    // The batch as it was staged, and then its first analysis.
    revision: 1,
    active: true,
    paused: false,
    items: [],
  };
  for (const file of takeStaged(store, batch.id))
    append(store, batch, file, sha256(file.bytes), { destination });
  writeBatch(store, batch);
  return batch;
}

/** Adds the attachments of an e-mail that aren't in the batch yet; answers whether all of them found a place. */
export function appendAttachments(
  store: IntakeStore,
  batch: IntakeBatch,
  { id: parentId, destination }: IntakeItem,
): boolean {
  const { items } = batch;
  return takeStaged(store, parentId)
    .map((file) => {
      const digest = sha256(file.bytes);
      // Another attachment may have the same name, and nameless ones always do.
      const isKnown = items.some(
        (item) => item.parentId === parentId && item.originalName === file.name && item.digest === digest,
      );
      if (isKnown) return true;
      const fits =
        items.length < INTAKE_LIMITS.files && sizeOf(items) + file.bytes.length <= INTAKE_LIMITS.batch;
      if (fits) append(store, batch, file, digest, { destination, parentId });
      return fits;
    })
    .every(Boolean);
}
