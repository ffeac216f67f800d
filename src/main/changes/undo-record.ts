import type { RecordChange } from "@shared/changes/change-proposals";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";
import type { RecordEffect } from "./change-diffs";
import { insist } from "./change-error";

type Values = RecordChange["values"];
type Step = { action: "archive" | "restore" } | { action: "update"; values: Values };

/** Where an entity's links end in place of being archived, this field says so. */
const LINK_STATE = "relationship_state";

/** The changes that take the record back, if there is anything to take back. They fail once somebody else changed the same. */
export function undoRecord(
  { before, after }: RecordEffect,
  current: ZolRecord,
  { entities }: ZolModel,
  nextId: () => string,
): RecordChange[] {
  const { reference, revision: expectedRevision } = current;
  const isUntouched = expectedRevision === after.revision;
  // Each step makes a revision that only the service can tell.
  const inOrder = (steps: Step[]) =>
    steps.map((step, index) => ({
      kind: "record" as const,
      id: nextId(),
      reference,
      ...(index === 0 && { expectedRevision }),
      ...step,
    }));
  if (!before) {
    insist(isUntouched, "conflict");
    return inOrder([{ action: "archive" }]);
  }

  const { fields = [], retire } = entities.find(({ key }) => key === reference.entity)?.editing ?? {};
  const differs = (one: ZolRecord, other: ZolRecord) => (key: string) =>
    canonicalChange([one.values[key]]) !== canonicalChange([other.values[key]]);
  const changed = fields.filter(differs(before, after));
  insist(isArchived(current) === isArchived(after) && !changed.some(differs(current, after)), "conflict");

  const rewritten = changed.filter((key) => !retire || key !== LINK_STATE);
  const values = Object.fromEntries(rewritten.map((key) => [key, before.values[key] ?? null])) as Values;
  const update: Step[] = rewritten.length > 0 ? [{ action: "update", values }] : [];
  if (isArchived(before) === isArchived(after) && rewritten.length === changed.length) return inOrder(update);

  insist(isUntouched, "conflict");
  const wasRetired = isArchived(before) || (retire && before.values[LINK_STATE] === "removed");
  // What is archived can't be changed.
  return inOrder(wasRetired ? [...update, { action: "archive" }] : [{ action: "restore" }, ...update]);
}

const isArchived = ({ archived }: ZolRecord) => Boolean(archived);
