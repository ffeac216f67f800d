/*
 * Checks the validators for models, records, documents and change sets, which decide whether a
 * value from outside can be used in a given workspace. Each test first shows that a complete value
 * passes, so that a later refusal can be put down to the one member that was altered. It then
 * gives a list of paths with bad values to a helper that reports those still accepted, and expects
 * that report to be empty. A case that wrongly passes thus shows up by itself in the failure.
 */
import { validZolModel } from "@shared/records/zol-model";
import { validRecordChangeSet, validZolDocument, validZolRecord } from "@shared/records/zol-record";
import { accepted, changed } from "@test/support/records/changed";
import { entityOf, travelModel } from "@test/support/records/record-model";
import { DIGEST, RECORD_WORKSPACE, recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

/**
 * Binds the workspace, since a model is judged against the one that was asked and not only by its
 * shape.
 */
const isModel = (value: unknown) => validZolModel(value, RECORD_WORKSPACE);

test("a model is refused for anything that the application couldn't work with", () => {
  const model = travelModel({
    travelPlanning: 3,
    snapshot: { capturedAt: "20250131T093000", readOnly: true },
    writer: { format: "family-writer/1", writable: false, sourceCapturedAt: null },
    schemaVersion: 1,
  });
  expect(isModel(model)).toBe(true);
  // Members that the validator doesn't know, and odd values for some optional ones, don't make a
  // model unusable.
  expect(isModel({ ...model, presentation: null, commands: "none", unknown: [] })).toBe(true);
  // Some cases differ from the valid model by little. The capture time is accepted as
  // 20250131T093000 but not with dashes and a zone, and the writer's sourceCapturedAt may be null
  // but not left out. "toString" and "__proto__" guard against lookups that reach inherited
  // members, and ["name", "name"] against a field listed twice.
  const refused: [string, unknown][] = [
    ["protocol", "zol-desktop/2"],
    ["workspaceId", "other"],
    ["modelDigest", undefined],
    ["entities", Array.from({ length: 201 }, (_, n) => entityOf(`e${n}`))],
    ["entities.0.columns", undefined],
    ["entities.0.fields", []],
    ["entities.0.fields.name.label", undefined],
    ["entities.0.fields.__proto__", { type: 1 }],
    ["entities.0.editing.fields", ["toString"]],
    ["entities.0.creation.fields", ["name", "name"]],
    ["entities.0.creation.defaults", { name: {} }],
    ["entities.0.creation.defaults", { unknown: "" }],
    ["entities.0.profile.summaryField", "unknown"],
    ["entities.1.profile", { summaryField: "status", metaFields: [], detailFields: [] }],
    ["entities.0.profile.metaFields", Array(9).fill("name")],
    ["queries.0.entity", "unknown"],
    ["queries.0.contextEntity", undefined],
    ["travelPlanning", 4],
    ["travelOperations", null],
    ["snapshot.capturedAt", "2025-01-31T09:30:00Z"],
    ["snapshot.readOnly", false],
    ["writer.sourceCapturedAt", undefined],
    ["blueprint", { status: "ready" }],
    ["blueprintVersion", { state: "current" }],
    ["schemaVersion", 0],
  ];
  expect(accepted(isModel, model, refused)).toEqual([]);
});

test("a record and all it names belong to the workspace that answered", () => {
  const isRecord = (value: unknown) => validZolRecord(value, RECORD_WORKSPACE);
  expect(isRecord(tripRecord())).toBe(true);
  // The workspace isn't enough: a referenced record from another authority is refused too. A
  // revision given as the number 3 fails, as does a reference that is null or lacks a title.
  const refused: [string, unknown][] = [
    ["reference.workspaceId", "other"],
    ["title", null],
    ["revision", 3],
    ["values", []],
    ["references.client_id", null],
    ["references.client_id.title", undefined],
    ["references.client_id.reference.authorityId", "other"],
  ];
  expect(accepted(isRecord, tripRecord(), refused)).toEqual([]);
});

test("a document may lack an owner, but names only records of its workspace", () => {
  const isDocument = (value: unknown) => validZolDocument(value, RECORD_WORKSPACE);
  const trip = { reference: recordReference("trip", "trip-1"), title: "Lisbon" };
  // A link may be null, and the empty excerpt and audit list are fine. The audit list itself has
  // to be there, though, while the owner may be undefined.
  const document = {
    reference: recordReference("file", "file-1"),
    name: "Voucher",
    excerpt: "",
    links: [trip, null],
    audit: [],
    owner: trip,
  };
  expect(isDocument(document)).toBe(true);
  expect(isDocument(changed(document, "owner", undefined))).toBe(true);
  // The document's own reference must be to a file, so naming a trip there is refused even within
  // the right workspace.
  const refused: [string, unknown][] = [
    ["reference.entity", "trip"],
    ["links.0.reference.workspaceId", "other"],
    ["owner.reference.workspaceId", "other"],
    ["audit", undefined],
  ];
  expect(accepted(isDocument, document, refused)).toEqual([]);
});

test("a change set binds names only to records that it changes", () => {
  const isChangeSet = (value: unknown) => validRecordChangeSet(value, RECORD_WORKSPACE);
  // The second effect has no before, which is allowed, whereas a null before or a missing after is
  // not. The binding is valid because an effect holds the record trip-1.
  const changes = {
    id: "set-1",
    digest: DIGEST,
    principal: { id: "user" },
    status: "prepared",
    effects: [{ before: tripRecord(), after: tripRecord() }, { after: tripRecord() }],
    bindings: { trip: recordReference("trip", "trip-1") },
  };
  expect(isChangeSet(changes)).toBe(true);
  // The 201 effects are copies of a valid one and still include the bound record, so only their
  // number is at fault. Binding trip-2 fails because none of the effects touches that record.
  const refused: [string, unknown][] = [
    ["principal", null],
    ["status", "undone"],
    ["effects.0.after", undefined],
    ["effects.0.before", null],
    ["effects.1.after.reference.workspaceId", "other"],
    ["effects", Array(201).fill(changes.effects[1])],
    ["bindings.trip.recordId", "trip-2"],
  ];
  expect(accepted(isChangeSet, changes, refused)).toEqual([]);
});
