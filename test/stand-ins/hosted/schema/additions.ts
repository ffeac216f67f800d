/*
 * Turns a proposed set of schema additions into a larger model, a list of changes and copied rows.
 * Untyped input goes through acceptAdditions first, whose result the other functions take.
 * extendModel only computes and leaves the given model as it was; storing the result is up to the
 * caller. Counting and running backfills choose their source rows by the same rule.
 */
import type { BackfillCount, SchemaChange } from "@shared/records/schema-proposals";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { z } from "zod";
import { entity as declareEntity } from "../model/entities";
import { addRow, type Row, rowsOf, type Values } from "../records/records";
import { insist } from "../refusal";
import type { Workspace } from "../service";

/**
 * One to 100 characters, starting with a lowercase letter: "due_date" passes, "2nd" and "_note"
 * don't.
 */
const key = z.string().regex(/^[a-z][a-z0-9_]{0,99}$/);
const FIELD_TYPES = ["text", "textarea", "date", "number", "money", "integer", "boolean", "ref"] as const;

/**
 * The outer object tolerates other keys, since a whole prepare request is parsed with it; the
 * strict objects inside refuse any they don't know.
 */
const additions = z.object({
  entities: z.array(z.strictObject({ key, label: z.string().min(1) })),
  fields: z.array(
    z.strictObject({
      entity: key,
      key,
      label: z.string().min(1),
      type: z.enum(FIELD_TYPES),
      /** The entity that a field of type "ref" points to. */
      target: key.optional(),
    }),
  ),
  /** Each source record gives one new record of the target. */
  backfills: z.array(
    z.strictObject({
      sourceEntity: key,
      targetEntity: key,
      whereNotEmpty: key.optional(),
      fields: z.record(
        key,
        z.union([
          z.strictObject({ sourceField: key }),
          z.strictObject({ sourceId: z.literal(true) }),
          z.strictObject({ value: z.union([z.string(), z.number(), z.boolean(), z.null()]) }),
        ]),
      ),
    }),
  ),
});

type Additions = z.output<typeof additions>;

export function acceptAdditions(input: unknown): Additions {
  const { success, data } = additions.safeParse(input);
  insist(success, "invalid-schema-proposal");
  return data;
}

/** The model with the additions, and each of them as the reviewer sees it. */
export function extendModel({ entities, queries }: ZolModel, { entities: tables, fields }: Additions) {
  const added = tables.map(({ key, label }) => ({ ...declareEntity(key, {}, { writable: true }), label }));
  insist(!added.some((table) => entities.some((each) => each.key === table.key)), "invalid-schema-entity");
  // Copies, because the loop below pushes into their arrays. New entities are in the map too, so
  // fields can be added to them and refs can point to them.
  const all = new Map<string, ZolEntity>(
    [...entities, ...added].map((each) => [each.key, structuredClone(each)]),
  );
  for (const { entity, key, label, type, target } of fields) {
    const table = all.get(entity);
    insist(table, "invalid-schema-entity");
    // Also catches a field named twice in one proposal, as the first is already in the table by
    // then.
    insist(!table.fields[key], "existing-field-change-unsupported");
    insist(type !== "ref" || (target && all.has(target)), "unknown-reference-target");
    table.fields[key] = { type, label, ...(target && { entity: target }) };
    table.columns.push(key);
    // An entity that can't be edited or created stays so; the new field then only shows as a
    // column.
    table.editing?.fields.push(key);
    table.creation?.fields.push(key);
  }
  return {
    entities: [...all.values()],
    queries: [
      ...queries,
      ...tables.map(({ key, label }) => ({ id: `${key}:all`, label, entity: key, contextEntity: null })),
    ],
    changes: [
      ...tables.map(({ key, label }): SchemaChange => ({ kind: "entity", entity: key, label })),
      ...fields.map(
        ({ entity, key: field, label, type, target }): SchemaChange =>
          target
            ? { kind: "relationship", entity, field, label, type, target }
            : { kind: "field", entity, field, label, type },
      ),
    ],
  };
}

/**
 * Missing, null and "" count as empty; 0 and false count as filled.
 */
const sourcesOf = (
  workspace: Workspace,
  { sourceEntity, whereNotEmpty }: Additions["backfills"][number],
): Row[] =>
  rowsOf(workspace, sourceEntity).filter(
    ({ values, archived }) => !archived && (!whereNotEmpty || (values[whereNotEmpty] ?? "") !== ""),
  );

export const countBackfills = (workspace: Workspace, { backfills }: Additions): BackfillCount[] =>
  backfills.map((backfill) => ({
    sourceEntity: backfill.sourceEntity,
    targetEntity: backfill.targetEntity,
    count: sourcesOf(workspace, backfill).length,
  }));

export function runBackfills(workspace: Workspace, { backfills }: Additions): void {
  for (const backfill of backfills) {
    // The sources are collected before the first row is added, so a backfill from an entity into
    // itself doesn't copy its own copies.
    for (const source of sourcesOf(workspace, backfill)) {
      // With { name: { sourceField: "title" }, origin_id: { sourceId: true }, status: { value:
      // "open" } }, a source "a-1" titled "Oven" gives name "Oven", origin_id "a-1" and status
      // "open".
      const values = Object.entries(backfill.fields).map(([field, from]) => {
        if ("sourceField" in from) return [field, source.values[from.sourceField] ?? null];
        return [field, "sourceId" in from ? source.id : from.value];
      });
      addRow(workspace, backfill.targetEntity, Object.fromEntries(values) as Values);
    }
  }
}
