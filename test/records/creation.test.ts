/*
 * Checks the validators for new records, creation flows, trip rows, drafts and the record command.
 * Each test first shows that an input passes, then lists pairs of a path and a value, each of
 * which must spoil that input when put in its place. The accepted helper is expected to return an
 * empty list, so a pair that still passes shows up in the failure.
 */
import { validTripOperations } from "@shared/records/trip-creation";
import { validZolCommand } from "@shared/records/zol-command";
import { validZolCreateInput } from "@shared/records/zol-create";
import { validCreateFlowInput, validCreationFlow, validFlowDraft } from "@shared/records/zol-create-flow";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { accepted, changed } from "@test/support/records/changed";
import { createFlowInput } from "@test/support/records/create-flow-input";
import { DIGEST, recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

/**
 * Builds the keys f0, f1 and so on, all with the same text, to reach limits of count or of size.
 */
const manyValues = (count: number, text = "") =>
  Object.fromEntries(Array.from({ length: count }, (_, n) => [`f${n}`, text]));

test("a new record has plain values under keys of fields", () => {
  const input = { requestId: "r-1", entity: "trip", modelDigest: "m", values: { name: "Lisbon", days: 3 } };
  expect(validZolCreateInput(input)).toBe(true);
  // The 101 empty values test the count; the 100 values of 300 characters hold 30,000 between them
  // and test the size. The last two keys are names that plain JavaScript objects already inherit,
  // so they may not serve as fields.
  const refused: [string, unknown][] = [
    ["extra", 1],
    ["requestId", "r.1"],
    ["entity", "Trip"],
    ["modelDigest", "m".repeat(65)],
    ["values", manyValues(101)],
    ["values", manyValues(100, "x".repeat(300))],
    ["values.name", []],
    ["values.days", Number.NaN],
    ["values.constructor", ""],
    ["values.__proto__", ""],
  ];
  expect(accepted(validZolCreateInput, input, refused)).toEqual([]);
});

test("a flow's steps follow the rules of their kind", () => {
  const flow = workspaceBlueprint().creationFlows?.trip;
  expect(validCreationFlow(flow)).toBe(true);
  // The same member can be wrong on one step and needed on another: step 0 is refused with the
  // handler "trip-fees", step 1 is refused without a handler.
  const refused: [string, unknown][] = [
    ["steps", []],
    ["steps", Array(9).fill(flow?.steps[0])],
    ["steps.0.maxLegs", 31],
    ["steps.0.handler", "trip-fees"],
    ["steps.0.kind", "other"],
    ["steps.1.optional", false],
    ["steps.1.handler", undefined],
    ["steps.2.optional", false],
    ["steps.2.relationship.targetField", undefined],
  ];
  expect(accepted(validCreationFlow, flow, refused)).toEqual([]);
});

test("each row of a trip passes as one kind only", () => {
  const { operations } = createFlowInput();
  const installment = { key: "i", label: "", amount: "", due: "" };
  expect(validTripOperations(operations)).toBe(true);
  // The last pair is about size as a whole: notes of 9,000 characters stay below the 10,001
  // refused above, but nine such rows hold 81,000.
  const refused: [string, unknown][] = [
    ["route.0.basis", "fixed"],
    ["route.0.notes", "x".repeat(10_001)],
    ["fees.0.installments", Array(13).fill(installment)],
    ["people.0.legs", Array(31).fill("leg")],
    ["people.0.key", "a b"],
    ["itinerary.0.time", undefined],
    ["with-hyphen", []],
    ["route", Array(101).fill(operations?.route?.[0])],
    ["long", Array(9).fill({ ...operations?.route?.[0], notes: "x".repeat(9_000) })],
  ];
  expect(accepted(validTripOperations, operations, refused)).toEqual([]);
});

test("a flow holds each of its records to the limits of one created alone", () => {
  const input = createFlowInput();
  expect(validCreateFlowInput(input)).toBe(true);
  // The operations may be left out, whereas null in their place is refused below.
  expect(validCreateFlowInput(changed(input, "operations", undefined))).toBe(true);
  const refused: [string, unknown][] = [
    ["operations", null],
    ["blueprint.label", "Travel"],
    ["related", Object.fromEntries(Array.from({ length: 9 }, (_, n) => [`s${n}`, []]))],
    ["related.people.0.existingId", undefined],
    ["related.people.0.relationshipValues", manyValues(100, "x".repeat(300))],
  ];
  expect(accepted(validCreateFlowInput, input, refused)).toEqual([]);

  // Step 7 passes while 8 and 1.5 don't, which fits a whole index from zero into at most eight
  // steps.
  const draft = { input, step: 7, updatedAt: 1 };
  expect(validFlowDraft(draft)).toBe(true);
  const refusedDrafts: [string, unknown][] = [
    ["step", 8],
    ["step", 1.5],
    ["input.flowId", ""],
    ["updatedAt", undefined],
  ];
  expect(accepted(validFlowDraft, draft, refusedDrafts)).toEqual([]);
});

test("the one record command corrects a claim", () => {
  const command = {
    command: "relationship.correct",
    reference: recordReference("claim", "claim-1"),
    expectedRevision: DIGEST,
    requestId: "request-1",
    values: { statement: "They are siblings", status: "confirmed", review_note: "" },
  };
  expect(validZolCommand(command)).toBe(true);
  // The digest must be in lower case, and a statement of spaces counts as empty. The review note
  // may be empty, as above, but not absent.
  const refused: [string, unknown][] = [
    ["command", "trip.delete"],
    ["reference.entity", "trip"],
    ["requestId", "short"],
    ["expectedRevision", DIGEST.toUpperCase()],
    ["values.statement", "  "],
    ["values.review_note", undefined],
  ];
  expect(accepted(validZolCommand, command, refused)).toEqual([]);
});
