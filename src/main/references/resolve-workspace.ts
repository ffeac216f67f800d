import { contentErrorCode, WorkspaceContentError } from "@main/content/content-error";
import { lookAt } from "@main/content/store/look-at";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { isRecordGone, ZolReadError } from "@main/records/zol-read-error";
import type { ReferenceResolution } from "@shared/content/types";
import {
  type LocalReference,
  validReference,
  type ZolReference,
  zolIdentity,
  zolRecordReference,
} from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { textOf } from "@shared/util/loose";
import type { Stores } from "./content-owners";
import { presentTitles } from "./present-names";
import { MAX_BODY_LENGTH, resolveContentReference } from "./resolve-content";

export type RecordReads = Pick<ZolReadService, "model" | "record" | "titles">;

/** The service is away, or in trouble. */
const isAway = (error: unknown): boolean =>
  error instanceof ZolReadError
    ? ["offline", "unavailable"].includes(error.code)
    : contentErrorCode(error) === "offline";

/**
 * What a reference points at now, in the content of any workspace or among the records of this one. Fails with "offline"
 * while the service that knows it is away.
 */
export async function resolveWorkspaceReference(
  registry: Stores,
  records: RecordReads,
  workspaceId: string,
  reference: unknown,
): Promise<ReferenceResolution> {
  if (!validReference(reference)) return { state: "unavailable" };
  if (reference.authority === "workspace-content")
    return resolveContent(registry, records, workspaceId, reference);
  try {
    return await resolveRecord(registry, records, workspaceId, zolRecordReference(reference));
  } catch (error) {
    if (isAway(error)) throw new WorkspaceContentError("offline");
    return { state: isRecordGone(error) ? "missing" : "unavailable" };
  }
}

/** The page of a record is called as the record is. */
async function resolveContent(
  registry: Stores,
  records: RecordReads,
  workspaceId: string,
  reference: LocalReference,
): Promise<ReferenceResolution> {
  const resolved = await resolveContentReference(registry, reference, workspaceId);
  const { itemId, targetKind, revision } = reference;
  if (resolved.state !== "ready" || targetKind !== "page" || revision !== 0) return resolved;
  const titles = await presentTitles(registry, records, resolved.workspaceId, [itemId]);
  return { ...resolved, title: titles.get(itemId) ?? resolved.title };
}

async function resolveRecord(
  registry: Stores,
  records: RecordReads,
  workspaceId: string,
  reference: ZolReference,
): Promise<ReferenceResolution> {
  const [{ record }, model] = await Promise.all([
    records.record(workspaceId, reference),
    records.model(workspaceId),
  ]);
  const { pages } = await lookAt(await registry.store(workspaceId));
  const identity = zolIdentity(reference);
  const page = pages.find(({ recordBinding }) => recordBinding && zolIdentity(recordBinding) === identity);
  return {
    state: "ready",
    workspaceId,
    workspaceName: model.label ?? "",
    title: record.title,
    body: recordText(record, model).slice(0, MAX_BODY_LENGTH),
    ...(page && !page.trashRootId && { boundPageId: page.id }),
  };
}

/** One line for each value. A reference is told by the title of its record. */
function recordText({ reference, values, references }: ZolRecord, { entities }: ZolModel): string {
  const fields = new Map(Object.entries(entities.find(({ key }) => key === reference.entity)?.fields ?? {}));
  const titles = new Map(Object.entries(references).map(([key, { title }]) => [key, title]));
  const lines = Object.entries(values).map(
    ([key, value]) => `${fields.get(key)?.label ?? key}: ${titles.get(key) ?? textOf(value ?? "")}`,
  );
  return lines.join("\n");
}
