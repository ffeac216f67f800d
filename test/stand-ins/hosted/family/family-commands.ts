/*
 * Carries out family commands on records and trips and gives a receipt for each.
 * `runFamilyCommand` validates the body and runs the change under its request id, so that it
 * happens once. The two change functions compare the expected revision with the stored one before
 * they alter something that exists, and report what they touched for the receipt. Receipts are
 * also kept by request id, for a client that lost the reply and asks later.
 */
import { randomUUID } from "node:crypto";
import { type FamilyCommand, validFamilyCommand } from "@shared/records/family-commands";
import { type FamilyTripCommand, validFamilyTripCommand } from "@shared/records/family-travel";
import { settledReply, writeOnce } from "../idempotency";
import { modelOf } from "../model/model";
import { addRow, changeRow, findRow, newRecordId, referenceTo } from "../records/records";
import { insist, insistCurrent, insistFound, Refusal } from "../refusal";
import type { Workspace } from "../service";
import { findFamilyRecord, storeFamilyRecord } from "./family-records";
import { readFamilyPlan, tripValues } from "./family-trips";

/** What a command touched. */
interface Touched {
  entity: string;
  id: string;
  revision: number;
}

function changeRecord(workspace: Workspace, command: FamilyCommand): Touched {
  // A command that expects revision 4 leaves the record at 5.
  const revision = command.expectedRevision + 1;
  if (command.type === "record.create") {
    const id = newRecordId(command.record.kind);
    storeFamilyRecord(workspace, id, command.record, { revision });
    return { entity: command.record.kind, id, revision };
  }
  const before = findFamilyRecord(workspace, command.recordId);
  insistCurrent(before.revision === command.expectedRevision);
  const { reference, title, fields, accessClass, ownerActor, links, evidence } = before;
  // Archiving and restoring bring no record of their own, so the present one is stored again with
  // the same contents and only its revision and archived flag differ.
  const same = { kind: reference.entity, title, fields, accessClass, ownerActor, links, evidence };
  const isUpdate = command.type === "record.update";
  // An update may change the contents of a record but not its kind.
  insist(!isUpdate || command.record.kind === reference.entity, "another_kind");
  storeFamilyRecord(workspace, command.recordId, isUpdate ? command.record : same, {
    revision,
    archived: isUpdate ? before.archived : command.type === "record.archive",
  });
  return { entity: reference.entity, id: command.recordId, revision };
}

function changeTrip(workspace: Workspace, command: FamilyTripCommand): Touched {
  if (command.type === "travel.person.create") {
    const { id, counter } = addRow(workspace, "person", { name: command.person.displayName });
    return { entity: "family_person", id, revision: counter };
  }
  const storePlan = (id: string, plan: object) => workspace.state.set("family-plan", id, plan);
  if (command.type === "travel.trip.create") {
    const { id, counter } = addRow(workspace, "personal_trip", tripValues(command.document));
    storePlan(id, { draft: command.document, versions: [] });
    return { entity: "personal_trip", id, revision: counter };
  }
  const row = insistFound(findRow(workspace, "personal_trip", command.tripId));
  insistCurrent(row.counter === command.expectedRevision);
  const { draft, versions } = readFamilyPlan(workspace, row);
  let document = draft;
  if (command.type === "travel.trip.draft.replace") {
    document = command.document;
    storePlan(row.id, { draft: document, versions });
  } else if (command.type === "travel.trip.plan.accept") {
    // Accepting moves the draft to the end of the versions: with two already there it becomes
    // version 3, and no draft is left. A second accept without a new draft is therefore refused.
    insist(draft, "no_draft");
    storePlan(row.id, {
      draft: null,
      versions: [...versions, { version: versions.length + 1, document: draft }],
    });
  }
  // Archiving sets the flag and restoring clears it; any other command leaves it as it was, so an
  // archived trip stays archived when its draft is replaced.
  const archived =
    command.type === "travel.trip.archive" || (row.archived && command.type !== "travel.trip.restore");
  // `document` still holds a draft that was just accepted, so the row gets its values too. Where
  // there is no draft, no values are passed.
  const { counter } = changeRow(workspace, row, document ? tripValues(document) : {}, archived);
  return { entity: "personal_trip", id: row.id, revision: counter };
}

/** Carries a command out once; whoever asks again gets the same receipt, marked as repeated. */
export function runFamilyCommand(workspace: Workspace, body: unknown) {
  insist(modelOf(workspace).writer?.writable, "read_only");
  const isRecord = validFamilyCommand(body);
  insist(isRecord || validFamilyTripCommand(body));
  const { requestId, type } = body;
  // Has to be asked before `writeOnce`, which settles the request; afterwards even a first call
  // would look repeated.
  const replayed = settledReply(workspace.state, requestId, body) !== undefined;
  const receipt = writeOnce(workspace.state, requestId, body, () => {
    const { entity, id, revision } = isRecord
      ? changeRecord(workspace, body)
      : changeTrip(workspace, body as FamilyTripCommand);
    const receipt = {
      format: "family-command-receipt/1",
      requestId,
      commandType: type,
      status: "committed",
      revision,
      auditId: randomUUID(),
      createdAt: new Date().toISOString(),
      reference: referenceTo(workspace, entity, id),
    };
    workspace.state.set("family-receipt", requestId, receipt);
    return receipt;
  });
  // The mark is added to each reply and isn't part of the stored receipt, which stays the same for
  // first and repeated calls.
  return { ...receipt, replayed };
}

/**
 * Reads a receipt without running anything. An id with no stored receipt, such as that of a
 * command that failed, is answered with 404.
 */
export function findReceipt({ state }: Workspace, requestId: unknown) {
  const receipt = state.get<object>("family-receipt", String(requestId));
  if (!receipt) throw new Refusal(404, "unknown_request");
  return { ...receipt, replayed: true };
}
