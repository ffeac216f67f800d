/*
 * Changes records in two steps. prepareChanges tries the operations out in order and stores the
 * resulting rows with a digest; applyChanges later writes those very rows, if the caller sends the
 * id and digest and none of the records has moved. In between, the set lives in the workspace
 * state under its id, where preflightChanges can read it without applying it.
 */
import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import type { RecordChangeSet, ZolRecord } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";
import { z } from "zod";
import { insist, insistCurrent, insistFound } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import {
  findRow,
  insistModel,
  insistRevision,
  newRecordId,
  type Row,
  referenceTo,
  replyRecord,
  rowAt,
  storeRow,
  type Values,
} from "./records";
import { createRow, retireRow, updateRow } from "./writes";

const change = z.strictObject({
  kind: z.literal("record"),
  id: z.string(),
  action: z.enum(["create", "update", "archive", "restore"]),
  entity: z.string().optional(),
  reference: z.unknown().optional(),
  expectedRevision: z.string().optional(),
  values: z.record(z.string(), z.union([z.null(), z.boolean(), z.string(), z.number()])).optional(),
  /** Fields that point at records which the same changes create. */
  links: z.record(z.string(), z.string()).optional(),
});

type Change = z.output<typeof change>;

interface Stored {
  set: RecordChangeSet;
  /** The rows as they were and as they will be. */
  rows: { before?: Row; after: Row }[];
}

function makeChange(
  workspace: Workspace,
  { action, entity, reference, expectedRevision, ...rest }: Change,
  made: Map<string, Row>,
) {
  // A link names the id of an operation that came earlier in the list: if operation t creates a
  // trip, a link from trip_id to t puts the new trip's id in trip_id. A later or unknown id is
  // refused, and a link wins over a value for the same field.
  const linked = Object.entries(rest.links ?? {}).map(([field, id]) => [field, insistFound(made.get(id)).id]);
  const values: Values = { ...rest.values, ...Object.fromEntries(linked) };
  if (action === "create") {
    insist(entity);
    return { after: createRow(workspace, entity, values, newRecordId(entity)) };
  }
  const before = rowAt(workspace, reference);
  // Checked only when given; applyChanges compares the counters in any case.
  if (expectedRevision !== undefined) insistRevision(before, expectedRevision);
  const after =
    action === "update"
      ? updateRow(workspace, before, values)
      : retireRow(workspace, before, action === "archive");
  return { before, after };
}

/** The effect of several changes on one record is one effect. */
function mergeEffects(effects: Stored["rows"]): Stored["rows"] {
  const merged = new Map<string, { before?: Row; after: Row }>();
  for (const { before, after } of effects) {
    const key = `${after.entity}/${after.id}`;
    const earlier = merged.get(key);
    // The first before and the last after remain: a record created and then updated has no before
    // and shows its updated row.
    merged.set(key, earlier ? { ...earlier, after } : { before, after });
  }
  return [...merged.values()];
}

/** Works out what the changes lead to, down to the ids and revisions, and writes none of it. */
export function prepareChanges(workspace: Workspace, body: unknown): RecordChangeSet {
  const { success, data } = z
    .strictObject({ modelDigest: z.string(), operations: z.array(change).min(1).max(200) })
    .safeParse(body);
  insist(success);
  insistModel(workspace, data.modelDigest);
  // Later operations work on the results of earlier ones, so they have to run inside one trial.
  const stored = workspace.state.tryOut((): Stored => {
    const made = new Map<string, Row>();
    const before = new Map<Row, ZolRecord>();
    const effects = data.operations.map((operation) => {
      // Taken before makeChange runs, so that it shows the record as it was before this operation.
      const existing = operation.reference
        ? replyRecord(workspace, rowAt(workspace, operation.reference))
        : null;
      const effect = makeChange(workspace, operation, made);
      made.set(operation.id, effect.after);
      // Keyed by the row object itself, which mergeEffects passes on untouched, so the lookup
      // below finds it.
      if (effect.before && existing) before.set(effect.before, existing);
      return effect;
    });
    const rows = mergeEffects(effects);
    const content = {
      id: randomUUID(),
      principal: { actor: ACCOUNT.id, role: "owner" },
      status: "prepared" as const,
      effects: rows.map((row) => ({
        ...(row.before && { before: before.get(row.before)! }),
        after: replyRecord(workspace, row.after),
      })),
      bindings: Object.fromEntries(
        [...made].map(([id, row]) => [id, referenceTo(workspace, row.entity, row.id)]),
      ),
    };
    return { set: { ...content, digest: sha256(canonicalChange(content)) }, rows };
  });
  // Stored outside tryOut, since what is written inside is not kept.
  workspace.state.set("change-set", stored.set.id, stored);
  return stored.set;
}

function preparedSet({ state }: Workspace, body: unknown): Stored {
  const { success, data } = z.strictObject({ id: z.string(), digest: z.string() }).safeParse(body);
  insist(success);
  const stored = insistFound(state.get<Stored>("change-set", data.id));
  insistCurrent(stored.set.digest === data.digest);
  return stored;
}

/** Whether the set was applied already. */
export const preflightChanges = (workspace: Workspace, body: unknown): RecordChangeSet =>
  preparedSet(workspace, body).set;

function insistUnmoved(workspace: Workspace, rows: Stored["rows"]): void {
  for (const { before, after } of rows) {
    // A record prepared at counter 3 must still be at 3. For a created row both sides are
    // undefined as long as no such record exists.
    insistCurrent(findRow(workspace, after.entity, after.id)?.counter === before?.counter);
  }
}

/** Writes all of it or nothing, and once. */
export function applyChanges(workspace: Workspace, body: unknown): RecordChangeSet {
  return workspace.state.transaction(() => {
    const { set, rows } = preparedSet(workspace, body);
    // A repeated call must end here, because the rows written by the first no longer match before
    // and insistUnmoved would refuse them.
    if (set.status === "applied") return set;
    insistUnmoved(workspace, rows);
    for (const { after } of rows) storeRow(workspace, after);
    // The digest was made while the status was prepared and stays the same, so the caller's id and
    // digest still find the set afterwards.
    const applied = { ...set, status: "applied" as const };
    workspace.state.set("change-set", set.id, { set: applied, rows } satisfies Stored);
    return applied;
  });
}
