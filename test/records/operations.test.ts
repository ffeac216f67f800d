import { validTravelOperations } from "@shared/records/travel-operations";
import { tripPlanCommand, validTripPlanDraft } from "@shared/records/trip-plan-draft";
import {
  validEditInput,
  validOperationInput,
  validOperationRead,
  validOperationState,
} from "@shared/records/zol-operations";
import { accepted, changed } from "@test/support/records/changed";
import { DIGEST, RECORD_WORKSPACE, recordReference } from "@test/support/records/records";
import { travelOperations } from "@test/support/records/travel-operations";
import { tripOperationState } from "@test/support/records/trip-state";
import { expect, test } from "vitest";

const trip = recordReference("trip", "trip-1");

test("each kind of state is read for its kind of record, or for none", () => {
  const good = [
    { kind: "brief", reference: recordReference("client", "1") },
    { kind: "defaults", reference: null },
    { kind: "travel-operations", reference: null },
    { kind: "travel-operations", reference: recordReference("supplier", "1") },
  ];
  expect(good.filter(validOperationRead)).toEqual(good);
  const bad = [
    { kind: "trip", reference: null },
    { kind: "defaults" },
    { kind: "blueprint", reference: trip },
    { kind: "travel-operations" },
    { kind: "travel-operations", reference: recordReference("trip_item", "1") },
  ];
  expect(bad.filter(validOperationRead)).toEqual([]);
});

test("only the evidence of a trip may carry files, and only with files may an input be long", () => {
  const input = {
    kind: "trip",
    reference: trip,
    requestId: "request-1",
    modelDigest: DIGEST,
    revision: "0012",
    action: "confirm",
    values: {},
  };
  const file = { name: "voucher.pdf", contentBase64: "QUJD".repeat(30_000) };
  const withFiles = { ...input, values: { attachments: Array(5).fill(file), attachmentIds: ["file-1"] } };
  const travel = { ...input, kind: "travel-operations", action: "save-time" };
  for (const good of [input, withFiles, travel]) expect(validOperationInput(good)).toBe(true);

  const refused: [string, unknown][] = [
    ["action", "save-fee"],
    ["kind", "brief"],
    ["values.attachmentIds", Array(6).fill("file-1")],
    ["values.attachmentIds", [""]],
    ["values.attachments", null],
    ["values.attachments.0.name", "run.exe"],
  ];
  expect(accepted(validOperationInput, withFiles, refused)).toEqual([]);
  const malformed: [string, unknown][] = [
    ["revision", "12a"],
    ["revision", ""],
    ["extra", 1],
    ["action", "delete"],
    ["values", []],
  ];
  expect(accepted(validOperationInput, input, malformed)).toEqual([]);
  expect(validOperationInput({ ...travel, values: { note: "x".repeat(100_000) } })).toBe(false);
});

test("an edit holds plain values under keys of fields", () => {
  const edit = {
    requestId: "request-1",
    modelDigest: DIGEST,
    reference: trip,
    revision: "any text",
    action: "update",
    values: { name: "Lisbon", archived: false },
  };
  expect(validEditInput(edit)).toBe(true);
  const refused: [string, unknown][] = [
    ["revision", ""],
    ["action", "create"],
    ["values.constructor", ""],
    ["values.Name", ""],
    ["values.name", {}],
    ["values.name", "x".repeat(30_000)],
    ["kind", "trip"],
  ];
  expect(accepted(validEditInput, edit, refused)).toEqual([]);
});

test("the state of a trip is refused for one wrong detail", () => {
  const state = tripOperationState();
  expect(validOperationState(state)).toBe(true);
  // Of a planned item only the form of the day is checked.
  const planning = { name: "", kind: "", endDate: "2025-02-30" };
  expect(validOperationState(changed(state, "data.versions.1.items.0.planning", planning))).toBe(true);
  const file = "data.orders.0.tasks.0.evidence.attachments.0";
  expect(validOperationState(changed(state, `${file}.size`, 20 * 1024 * 1024))).toBe(true);
  const other = { ...RECORD_WORKSPACE, workspaceId: "other" };
  const refused: [string, unknown][] = [
    ["revision", "r1"],
    ["canManageDefaults", undefined],
    ["data.current", -1],
    ["data.versions.1.items.0.cost", undefined],
    ["data.versions.1.items.0.reference", { ...trip, ...other }],
    ["data.versions.1.items.0.planning.supplier", { kind: "venue", id: "1", name: "" }],
    ["data.versions.1.approval.capacity", "client"],
    ["data.orders.0.changes.0.details", { name: "Dinner" }],
    ["data.orders.0.changes.0.operation", "move"],
    ["data.orders.0.changes.0.before", { date: null, time: null }],
    ["data.orders.0.tasks.0.operation", "remove"],
    ["data.orders.0.tasks.0.evidence", undefined],
    [`${file}.reference.workspaceId`, "other"],
    [`${file}.reference.entity`, "trip"],
    [`${file}.size`, 0],
    [`${file}.size`, 20 * 1024 * 1024 + 1],
    [`${file}.digest`, DIGEST.toUpperCase()],
    ["data.orders.0.tasks.0.evidence.attachments", Array(6).fill(null)],
    ["data.orders.0.tasks.0.supersededBy", { version: 0, orderId: "" }],
    ["data.orders.0.approvalDigest", "short"],
    ["data.orders.1.workEnd", undefined],
    ["data.orders", Array(1_001).fill(state.data.orders[1])],
    ["data.contractEvents.0.attachments", undefined],
    ["data.feeHistory.0.after.values.paid", true],
    ["data.feeHistory.0.before", undefined],
    ["setup.legs.0.reference.workspaceId", "other"],
    ["observed.client.reference.authorityId", "other"],
    ["observed.client", undefined],
    ["tripDates.end", undefined],
  ];
  expect(accepted(validOperationState, state, refused)).toEqual([]);
});

test("the other states are judged by their own data", () => {
  const common = { ...RECORD_WORKSPACE, revision: "1", canManageDefaults: true };
  const brief = {
    ...common,
    kind: "brief",
    reference: trip,
    data: { sections: [{ label: "Pace", text: "" }] },
  };
  const defaults = { ...common, kind: "defaults", reference: null, data: { templates: { trip: ["Pace"] } } };
  const operations = {
    ...common,
    kind: "travel-operations",
    reference: null,
    data: { operations: travelOperations(), sections: 3 },
  };
  for (const state of [brief, defaults, operations]) expect(validOperationState(state)).toBe(true);
  expect(validOperationState(changed(brief, "data.sections.0.text", null))).toBe(false);
  expect(validOperationState(changed(defaults, "data.templates.trip", "Pace"))).toBe(false);
  expect(validOperationState(changed(operations, "data.operations.format", ""))).toBe(false);
});

test("travel operations hold whole amounts and flat rows", () => {
  expect(validTravelOperations(travelOperations())).toBe(true);
  expect(validTravelOperations(changed(travelOperations(), "pack", null))).toBe(true);
  const refused: [string, unknown][] = [
    ["pack", undefined],
    ["pack.items.0.time", undefined],
    ["records.trip.0.id", 1],
    ["records.trip.0.tags", []],
    ["money.obligations.0.next_due", undefined],
    ["money.obligations.0.amount_minor", 10.5],
    ["money.summaries.0.unapplied_minor", null],
    ["money.reversed_ids", Array(5_001).fill("")],
  ];
  expect(accepted(validTravelOperations, travelOperations(), refused)).toEqual([]);
});

test("an agent proposes one change to a plan, on real days", () => {
  const work = { reason: "The museum is closed", workStart: "2025-05-01", workEnd: null };
  const draft = { requestId: "request-1", modelDigest: DIGEST, reference: trip, revision: "12" };
  const library = {
    anchor: recordReference("place", "lisbon"),
    sourceWorkspaceId: "library",
    kind: "venue",
    id: "museum",
  };
  const propose = {
    ...draft,
    action: "propose",
    values: { ...work, itemId: "dinner", date: "2024-02-29", time: "23:59" },
  };
  const add = {
    ...draft,
    action: "add-item",
    values: { ...work, name: "Museum", kind: "experience", date: null, time: null, library },
  };
  const remove = { ...draft, action: "remove-item", values: { ...work, itemId: "dinner" } };
  for (const good of [propose, add, remove]) expect(validTripPlanDraft(good)).toBe(true);

  const refused: [string, unknown][] = [
    ["values.date", undefined],
    ["values.date", "2025-02-29"],
    ["values.time", "24:00"],
    ["values.workEnd", "2025-04-30"],
    ["values.workEnd", undefined],
    ["values.reason", " "],
    ["values.name", "Dinner"],
    ["requestId", "request.1"],
    ["revision", "1".repeat(31)],
    ["reference.entity", "client"],
    ["kind", "trip"],
  ];
  expect(accepted(validTripPlanDraft, propose, refused)).toEqual([]);
  expect(validTripPlanDraft(changed(add, "values.library.kind", "supplier"))).toBe(false);
  expect(validTripPlanDraft(changed(remove, "values.time", "10:00"))).toBe(false);

  const command = tripPlanCommand(add);
  expect(command).toEqual({ ...add, kind: "trip" });
  expect(validOperationInput(command)).toBe(true);
  expect(() => tripPlanCommand({ ...add, kind: "trip" })).toThrow("invalid");
});
