/*
 * Checks the validators for schema proposals, for the state that lists them with the released
 * versions, and for the input of each action. Valid samples come from shared builders, and each is
 * then altered in one place at a time, with the expectation that no altered one is accepted.
 * Selections built from a proposal are passed on to the input check, which ties what may be
 * applied to what was reviewed.
 */
import {
  schemaSelection,
  validSchemaInput,
  validSchemaProposal,
  validSchemaState,
} from "@shared/records/schema-proposals";
import { accepted, changed } from "@test/support/records/changed";
import { DIGEST } from "@test/support/records/records";
import { schemaProposal, schemaState } from "@test/support/records/schema";
import { expect, test } from "vitest";

test("a proposal's review and receipt belong to its own revision and base", () => {
  const proposal = schemaProposal();
  expect(validSchemaProposal(proposal)).toBe(true);
  const receipt = { version: 5, digest: DIGEST, at: "today", backfills: [] };
  // The status "applied" needs a receipt, and the receipt has to carry the right version: 5 passes
  // here and 4 doesn't.
  const applied = { ...proposal, status: "applied", receipt };
  expect(validSchemaProposal(applied)).toBe(true);
  expect(validSchemaProposal(changed(applied, "receipt.version", 4))).toBe(false);
  expect(validSchemaProposal(changed(applied, "receipt", undefined))).toBe(false);
  // The digest of 64 times "f" is well formed but belongs to another draft, so a review can't be
  // carried over to a proposal it wasn't made for. Digests in capitals are refused as well.
  const refused: [string, unknown][] = [
    ["digest", DIGEST.toUpperCase()],
    ["review.draftDigest", "f".repeat(64)],
    ["review.backfills.0.count", 2_001],
    ["review", null],
    ["input.extra", 1],
    ["changes.0.field", undefined],
    ["changes.0.kind", "relationship"],
    ["model.entities.0.fields.mood.type", undefined],
  ];
  expect(accepted(validSchemaProposal, proposal, refused)).toEqual([]);
  expect(validSchemaInput("apply", schemaSelection(proposal))).toBe(true);
  // Without a review, the selection lacks what applying requires.
  expect(validSchemaInput("apply", schemaSelection(changed(proposal, "review", undefined)))).toBe(false);
});

test("a state has releases with a model and its provenance", () => {
  expect(validSchemaState(schemaState())).toBe(true);
  // Versions count from 1, so 0 is refused, and 21 drafts are too many even though each is valid.
  const refused: [string, unknown][] = [
    ["current.model", undefined],
    ["selected.provenance", undefined],
    ["selected.provenance.__proto__", 1],
    ["versions.0.version", 0],
    ["drafts", Array(21).fill(schemaProposal())],
    ["proposal", null],
  ];
  expect(accepted(validSchemaState, schemaState(), refused)).toEqual([]);
});

test("each action takes its own members only", () => {
  const { input } = schemaProposal();
  const isPreparation = (value: unknown) => validSchemaInput("prepare", value);
  expect(isPreparation(input)).toBe(true);
  expect(isPreparation({ ...input, id: "proposal-1", revision: 1 })).toBe(true);
  // An id alone is refused, while id and revision together passed above. The last case has a
  // single field, but its 500,000 characters make the whole input too large.
  const refused: [string, unknown][] = [
    ["id", "proposal-1"],
    ["entities", Array(21).fill({})],
    ["fields", Array(101).fill({})],
    ["fields", ["x".repeat(500_000)]],
  ];
  expect(accepted(isPreparation, input, refused)).toEqual([]);

  const selection = { id: "proposal-1", revision: 1, digest: DIGEST };
  expect(validSchemaInput("review", selection)).toBe(true);
  // The same selection that is enough for a review isn't enough to apply.
  expect(validSchemaInput("apply", selection)).toBe(false);
  expect(validSchemaInput("state", {})).toBe(true);
  expect(validSchemaInput("state", { draft: "1" })).toBe(false);
});

test("a value nested without end is refused like any other", () => {
  let nested: object = {};
  // Built in a loop because recursion this deep would overflow the stack. The validator must
  // answer false here and not throw, as a plain recursive walk would.
  for (let depth = 0; depth < 100_000; depth++) nested = { nested };
  expect(validSchemaInput("prepare", { ...schemaProposal().input, fields: [nested] })).toBe(false);
});
