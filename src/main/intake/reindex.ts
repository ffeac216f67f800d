import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { SavedDocument } from "@shared/intake/intake-batch";
import { isObject } from "@shared/util/guards";
import { readyFile } from "./documents";
import { type IntakeServices, openIntake, privateStore } from "./intake-services";

/** Makes a filed document findable again, and tells the batches that waited for it. */
export async function reindex(services: IntakeServices, workspaceId: string, input: unknown): Promise<null> {
  ensure(isObject(input) && (input.reference === undefined) !== (input.localId === undefined));
  const { ask } = await openIntake(services, workspaceId);
  const document =
    input.reference === undefined
      ? await reindexFile(services, workspaceId, input)
      : await reindexRecord(services, workspaceId, input.reference);
  if (await ask("markIndexed", document)) services.changed(workspaceId, false);
  return null;
}

async function reindexRecord(
  { records, changed }: IntakeServices,
  workspaceId: string,
  reference: unknown,
): Promise<SavedDocument> {
  const checked = await records.checkReference(workspaceId, reference);
  await records.reindexDocument(workspaceId, checked);
  changed(workspaceId, true);
  return { reference: checked };
}

async function reindexFile(
  services: IntakeServices,
  workspaceId: string,
  { localId, visibility }: Record<string, unknown>,
): Promise<SavedDocument> {
  ensure(visibility === undefined || visibility === "agency" || visibility === "personal");
  const store =
    visibility === "agency"
      ? await services.registry.store(workspaceId)
      : await privateStore(services, workspaceId);
  const file = await readyFile(store, localId);
  ensure(file !== undefined, "unavailable");
  const { id, digest, name, category } = file;

  if (store.hosted) {
    await store.reindexFile(id);
    ensure((await readyFile(store, id))?.indexState === "ready", "storage");
    services.changed(workspaceId, true);
  } else {
    const { ask } = await openIntake(services, workspaceId);
    const text = (await ask("textOf", id, digest)) ?? (await ask("filedText", id, digest));
    if (text === null) throw new ZolReadError("unavailable");
    await ask("keepText", { id, digest, text, name, category });
  }
  return { localId: id };
}
