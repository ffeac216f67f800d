import type { RecordChange } from "@shared/changes/change-proposals";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";
import type { RecordEffect } from "./change-diffs";
import { insist } from "./change-error";

type Values = RecordChange["values"];

/** The change that takes the record back, unless there is nothing to take back. It fails once somebody else changed the same. */
export function undoRecord(
  { before, after }: RecordEffect,
  current: ZolRecord,
  { entities }: ZolModel,
  id: string,
): RecordChange | null {
  const { reference, revision: expectedRevision } = current;
  const change = { kind: "record" as const, id, reference, expectedRevision };
  const insistUntouched = () => insist(expectedRevision === after.revision, "conflict");

  if (!before || isArchived(before) !== isArchived(after)) {
    insistUntouched();
    return { ...change, action: !before || isArchived(before) ? "archive" : "restore" };
  }

  const editing = entities.find(({ key }) => key === reference.entity)?.editing;
  const differs = (one: ZolRecord, other: ZolRecord) => (key: string) =>
    canonicalChange([one.values[key]]) !== canonicalChange([other.values[key]]);
  const changed = (editing?.fields ?? []).filter(differs(before, after));
  insist(isArchived(current) === isArchived(after) && !changed.some(differs(current, after)), "conflict");
  if (editing?.retire && changed.includes("relationship_state")) {
    insistUntouched();
    return { ...change, action: before.values.relationship_state === "removed" ? "archive" : "restore" };
  }
  if (changed.length === 0) return null;
  const values = Object.fromEntries(changed.map((key) => [key, before.values[key] ?? null])) as Values;
  return { ...change, action: "update", values };
}

const isArchived = ({ archived }: ZolRecord) => Boolean(archived);
