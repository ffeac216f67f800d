/*
 * Reads and writes records as plain rows in the workspace's state and turns them into the form
 * that replies carry. Each row lies under entity/id and has a counter, from which its revision is
 * derived; changes go through changeRow so that the counter rises. Replies add a title and
 * resolved references, both worked out from the current rows and the model each time. The
 * functions here don't check values against the model, so callers must do that first.
 */
import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolRecord } from "@shared/records/zol-record";
import { entityOf, modelOf } from "../model/model";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { Workspace } from "../service";

export type Value = string | number | boolean | null;
export type Values = Record<string, Value>;

/** A record as it is stored. */
export interface Row {
  entity: string;
  id: string;
  /** Goes up with each change. */
  counter: number;
  values: Values;
  archived: boolean;
}

const KIND = "record";
/**
 * Also the form in which filed documents remember their owner and links.
 */
export const keyOf = ({ entity, id }: Pick<Row, "entity" | "id">) => `${entity}/${id}`;

export const referenceTo = (
  { authorityId, recordsId }: Workspace,
  entity: string,
  recordId: string,
): ZolReference => ({
  authority: "zol",
  authorityId,
  workspaceId: recordsId,
  entity,
  recordId,
});

/**
 * The entity followed by the first eight hex digits of a random UUID, such as "trip-3f9a0c1e".
 */
export const newRecordId = (entity: string) => `${entity}-${randomUUID().slice(0, 8)}`;

/** Known in advance, so that a prepared change can name the revision that it will lead to. */
export const revisionOf = ({ entity, id, counter }: Pick<Row, "entity" | "id" | "counter">) =>
  sha256(`${entity}/${id}/${counter}`);

/**
 * Takes an id of any type, so that a value straight from a request or a field can be passed in;
 * anything but a text finds nothing.
 */
export const findRow = ({ state }: Workspace, entity: string, id: unknown): Row | undefined =>
  typeof id === "string" ? state.get<Row>(KIND, keyOf({ entity, id })) : undefined;

/**
 * Goes through the records of every entity on each call. The result is a new array, which callers
 * may sort or cut.
 */
export const rowsOf = ({ state }: Workspace, entity: string): Row[] =>
  state.all<Row>(KIND).filter((row) => row.entity === entity);

/** The records whose reference field points at that one, without removed links. */
export const membersOf = (workspace: Workspace, entity: string, field: string, id: string): Row[] =>
  rowsOf(workspace, entity).filter(
    ({ values, archived }) => values[field] === id && !archived && values.relationship_state !== "removed",
  );

/**
 * Writes the row just as given and replaces the one under the same key. A caller that changes
 * values has to raise the counter itself, or the old revision would still be accepted.
 */
export function storeRow({ state }: Workspace, row: Row): Row {
  state.set(KIND, keyOf(row), row);
  return row;
}

export const addRow = (workspace: Workspace, entity: string, values: Values, id = newRecordId(entity)): Row =>
  storeRow(workspace, { entity, id, counter: 1, values, archived: false });

/**
 * Merges the new values over the old ones, so fields that aren't named keep theirs. The given row
 * itself is left as it was: at counter 2 it stays at 2 while the stored one has 3, so go on with
 * the returned row.
 */
export const changeRow = (workspace: Workspace, row: Row, values: Values, archived = row.archived): Row =>
  storeRow(workspace, { ...row, counter: row.counter + 1, values: { ...row.values, ...values }, archived });

export function deleteRow({ state }: Workspace, { entity, id }: Row): void {
  state.delete(KIND, keyOf({ entity, id }));
}

/** The row that a reference of this workspace names. */
export function rowAt(workspace: Workspace, reference: unknown): Row {
  const { authority, authorityId, workspaceId, entity, recordId } = Object(reference) as ZolReference;
  // The same entity and id may exist in another workspace, so all three parts must match before
  // the id is looked up here.
  insist(
    authority === "zol" && authorityId === workspace.authorityId && workspaceId === workspace.recordsId,
    "foreign_reference",
  );
  return insistFound(findRow(workspace, entity, recordId));
}

/** A trip is known by its id, its client, where it goes and when. */
function tripTitle(workspace: Workspace, { id, values }: Row): string {
  const surname = findRow(workspace, "client", values.client_id)?.values.lead_surname;
  const destination = findRow(workspace, "place", values.destination_id)?.values.name;
  // Parts that are missing drop out: a trip with a client but no destination or start date is
  // called by its id and the surname alone.
  return [id, surname, destination, values.start_date].filter(Boolean).join(" · ");
}

/** Links have no name of their own; they are called after what they lead to. */
const NAMED_AFTER: Record<string, [entity: string, field: string]> = {
  client_person: ["traveler", "person_id"],
  participant: ["traveler", "traveler_id"],
  participant_leg: ["trip_leg", "trip_leg_id"],
  trip_leg: ["place", "destination_id"],
};

/**
 * Tries the special cases first, then the entity's own title field, then the record it is named
 * after, and falls back on the id. The last step can repeat: a participant_leg without a title
 * leads to its trip_leg and from there to the place. It ends because the table above has no
 * circles, and new entries must keep it so.
 */
export function titleOf(workspace: Workspace, row: Row): string {
  if (row.entity === "trip") return tripTitle(workspace, row);
  if (row.entity === "trip_day") return `Day ${row.values.day_number}`;
  const { titleField } = entityOf(modelOf(workspace), row.entity);
  const own = titleField && row.values[titleField];
  if (own) return String(own);
  const [entity, field] = NAMED_AFTER[row.entity] ?? [];
  const target = entity && field && findRow(workspace, entity, row.values[field]);
  return target ? titleOf(workspace, target) : row.id;
}

/** The record as replies carry it. */
export function replyRecord(workspace: Workspace, row: Row): ZolRecord {
  const { fields } = entityOf(modelOf(workspace), row.entity);
  const references = Object.entries(fields).flatMap(([key, { entity }]) => {
    const target = entity && findRow(workspace, entity, row.values[key]);
    // A reference that leads nowhere is left out here, though the bare id still stands among the
    // values.
    if (!target) return [];
    return [
      [key, { reference: referenceTo(workspace, entity, target.id), title: titleOf(workspace, target) }],
    ];
  });
  return {
    reference: referenceTo(workspace, row.entity, row.id),
    title: titleOf(workspace, row),
    revision: revisionOf(row),
    values: row.values,
    references: Object.fromEntries(references),
    archived: row.archived,
  };
}

export function insistModel(workspace: Workspace, modelDigest: unknown): void {
  insistCurrent(modelDigest === modelOf(workspace).modelDigest, "model-changed");
}

/**
 * The sender must name the revision it last saw. Any change since then has raised the counter and
 * with it the digest.
 */
export function insistRevision(row: Row, revision: unknown): void {
  insistCurrent(revision === revisionOf(row));
}
