/*
 * Keeps the household's records in the workspace state and reads them back singly or as a page.
 * After a command, storeFamilyRecord builds the whole record anew and puts it in place of what
 * stood under the id. The caller has to give the next revision, since nothing here counts it up.
 */
import type { FamilyKind, FamilyRecord } from "@shared/records/family-records";
import { validFamilyListInput } from "@shared/records/family-records";
import { referenceTo } from "../records/records";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";

const KIND = "family-record";

export const findFamilyRecord = ({ state }: Workspace, id: unknown): FamilyRecord =>
  insistFound(state.get<FamilyRecord>(KIND, String(id)));

export interface FamilyContent
  extends Pick<FamilyRecord, "title" | "fields" | "accessClass" | "ownerActor" | "links" | "evidence"> {
  kind: FamilyKind;
}

/** Stores the record as it is after a command. */
export function storeFamilyRecord(
  workspace: Workspace,
  id: string,
  { kind, ...content }: FamilyContent,
  { revision, archived = false }: { revision: number; archived?: boolean },
): FamilyRecord {
  // One moment serves both stamps, so a new record has createdAt equal to updatedAt, while a
  // stored one keeps its first createdAt.
  const now = new Date().toISOString();
  const record = {
    ...content,
    reference: referenceTo(workspace, kind, id) as FamilyRecord["reference"],
    archived,
    revision,
    createdAt: workspace.state.get<FamilyRecord>(KIND, id)?.createdAt ?? now,
    updatedAt: now,
  };
  workspace.state.set(KIND, id, record);
  return record;
}

export function listFamilyRecords({ state }: Workspace, body: unknown) {
  insist(validFamilyListInput(body));
  const { kind, includeArchived = false, limit = 50, offset = 0 } = body;
  const rows = state
    .all<FamilyRecord>(KIND)
    .filter(({ reference, archived }) => reference.entity === kind && (includeArchived || !archived));
  // The total is taken before the page is cut: 60 matches with offset 50 and limit 50 give 10 rows
  // and a total of 60.
  return {
    rows: rows.slice(offset, offset + limit),
    total: rows.length,
    limit,
    offset,
    checkedAt: Date.now(),
  };
}
