/*
 * Creates, edits, retires and corrects records in a workspace. The functions that take a request
 * body check its shape, then that the model and the record are still the ones it was built on, and
 * write last, so a refusal comes before the change. They answer with the record and the caller's
 * requestId. The row functions below them apply the model's own rules and take values directly,
 * without a request.
 */
import { validZolCommand } from "@shared/records/zol-command";
import { validZolCreateInput } from "@shared/records/zol-create";
import { validEditInput } from "@shared/records/zol-operations";
import { entityOf, modelOf } from "../model/model";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { Workspace } from "../service";
import {
  addRow,
  changeRow,
  insistModel,
  insistRevision,
  newRecordId,
  type Row,
  replyRecord,
  rowAt,
  rowsOf,
  type Values,
} from "./records";
import { acceptValues, insistRequired } from "./values";

/** What the model fills in: its defaults, and that a new link is in force. */
export function createRow(
  workspace: Workspace,
  entityKey: string,
  values: Values,
  id = newRecordId(entityKey),
): Row {
  const { creation, fields } = entityOf(modelOf(workspace), entityKey);
  insist(creation, "not_creatable");
  // Later spreads win: a value given by the caller replaces the model's default, and either can
  // replace "active".
  const complete = {
    ...(fields.relationship_state && { relationship_state: "active" }),
    ...(creation.defaults as Values),
    ...acceptValues(workspace, entityKey, values, creation.fields),
  };
  // Runs on the completed values, so a default can satisfy a required field.
  insistRequired(workspace, entityKey, complete);
  return addRow(workspace, entityKey, complete, id);
}

export function updateRow(workspace: Workspace, row: Row, values: Values): Row {
  const { editing } = entityOf(modelOf(workspace), row.entity);
  insist(editing, "not_editable");
  const changes = acceptValues(workspace, row.entity, values, editing.fields);
  // Judges the row as it would be after the change, so a partial edit needn't repeat the required
  // fields it leaves alone.
  insistRequired(workspace, row.entity, { ...row.values, ...changes });
  return changeRow(workspace, row, changes);
}

/**
 * Looks in every entity with a field that points to this row's entity, and stops at the first
 * unarchived row holding the id. Archived rows don't hold a record back.
 */
function isReferenced(workspace: Workspace, { entity, id }: Row): boolean {
  return modelOf(workspace).entities.some(({ key, fields }) => {
    const pointing = Object.keys(fields).filter((name) => fields[name]?.entity === entity);
    return (
      pointing.length > 0 &&
      rowsOf(workspace, key).some(
        ({ values, archived }) => !archived && pointing.some((name) => values[name] === id),
      )
    );
  });
}

/** Takes a record out of sight, or brings it back. A link ends instead, and stays as what once was. */
export function retireRow(workspace: Workspace, row: Row, isRetired: boolean): Row {
  const { editing } = entityOf(modelOf(workspace), row.entity);
  insist(editing, "not_editable");
  if (editing.retire)
    return changeRow(workspace, row, { relationship_state: isRetired ? "removed" : "active" });
  // Bringing a record back skips the search; taking away one that others still point to answers
  // 409.
  insistCurrent(!isRetired || !isReferenced(workspace, row), "referenced-record");
  return changeRow(workspace, row, {}, isRetired);
}

export function createRecord(workspace: Workspace, body: unknown) {
  insist(validZolCreateInput(body));
  insistModel(workspace, body.modelDigest);
  return {
    record: replyRecord(workspace, createRow(workspace, body.entity, body.values)),
    requestId: body.requestId,
  };
}

export function editRecord(workspace: Workspace, body: unknown) {
  insist(validEditInput(body));
  insistModel(workspace, body.modelDigest);
  const row = rowAt(workspace, body.reference);
  insistRevision(row, body.revision);
  const changed =
    body.action === "update"
      ? updateRow(workspace, row, body.values)
      : retireRow(workspace, row, body.action === "remove");
  return { record: replyRecord(workspace, changed), requestId: body.requestId };
}

/** A correction of what was said about a relationship. */
export function runCommand(workspace: Workspace, body: unknown) {
  insist(validZolCommand(body));
  const { command, reference, expectedRevision, values, requestId } = body;
  // The command must be declared for the very entity referred to; otherwise, or where the model
  // has no commands, this answers 404.
  insistFound(
    modelOf(workspace).commands?.find(({ id, entity }) => id === command && entity === reference.entity),
  );
  const row = rowAt(workspace, reference);
  insistRevision(row, expectedRevision);
  return { record: replyRecord(workspace, changeRow(workspace, row, values)), requestId };
}
