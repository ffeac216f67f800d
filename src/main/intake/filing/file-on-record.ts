import { randomUUID } from "node:crypto";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import { FILE_CATEGORIES } from "@shared/content/content-model";
import type { RecordDestination } from "@shared/intake/file-intake";
import type { IntakeItem, IntakeSaveRequest } from "@shared/intake/intake-batch";
import type { ZolRecord } from "@shared/records/zol-record";
import { acceptsDuplicate, type Filed, type Saving, updateItem } from "./filing";

/**
 * Files a document on a record. Its request is stored before it is sent, and sent again until it succeeds or is refused
 * for good: the service knows it by its id, and files it once.
 */
export async function fileOnRecord(
  saving: Saving,
  item: IntakeItem,
  destination: RecordDestination,
): Promise<Filed> {
  const { services, ask, scope, workspaceId, batchId } = saving;
  const request = item.request ?? (await prepare(saving, item, destination));
  if (!item.request) await updateItem(saving, item.id, { request });
  const bytes = request.reuseId ? undefined : await ask("encodedOriginal", batchId, item.id);
  await scope.ensureSame();
  const { name, category, reference, indexState } = await services.records
    .saveDocument(workspaceId, { ...request, contentBase64: bytes?.contentBase64 })
    .catch(async (error) => {
      if (!(error instanceof ZolReadError) || !error.definitive) throw error;
      // Another connection's refusal settles nothing.
      await scope.ensureSame();
      await updateItem(saving, item.id, { request: undefined });
      await recordAsSeen(saving, item, destination);
      throw error;
    });
  return {
    name,
    category: FILE_CATEGORIES.find((known) => known === category) ?? item.category,
    saved: { reference, indexState },
  };
}

async function prepare(
  saving: Saving,
  item: IntakeItem,
  destination: RecordDestination,
): Promise<IntakeSaveRequest> {
  const { services, scope, workspaceId } = saving;
  const { name, originalName, mime, size, digest, category, text, links } = item;
  const { items } = await services.records.documents(workspaceId, { digest, limit: 1 });
  const found = items[0] ?? null;
  const isAccepted = acceptsDuplicate(item, item.duplicate?.reference.recordId, found?.reference.recordId);
  if (found && !isAccepted) {
    await updateItem(saving, item.id, { duplicate: found, reuse: false });
    throw new ZolReadError("conflict");
  }
  const { modelDigest } = await services.records.model(workspaceId);
  const record = await recordAsSeen(saving, item, destination);
  await scope.ensureSame();
  return {
    requestId: randomUUID(),
    modelDigest,
    name,
    originalName,
    mime,
    size,
    digest,
    category,
    text,
    owner: record.reference,
    ownerRevision: record.revision,
    links: links.flatMap((link) => (link.kind === "shared" ? [link.reference] : [])),
    ...(found && { reuseId: found.reference.recordId }),
  };
}

/** The record, if it still is as the user saw it. Otherwise they see it as it is now, and decide again. */
async function recordAsSeen(
  saving: Saving,
  item: IntakeItem,
  destination: RecordDestination,
): Promise<ZolRecord> {
  const { services, scope, workspaceId } = saving;
  const { record } = await services.records.record(workspaceId, destination.reference);
  const { revision, title } = record;
  if (revision !== destination.revision) {
    await scope.ensureSame();
    await updateItem(saving, item.id, { destination: { ...destination, revision, title } });
  }
  ensure(!record.archived && revision === destination.revision, "conflict");
  return record;
}
