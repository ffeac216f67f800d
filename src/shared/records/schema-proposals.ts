import {
  accepts,
  boundedList,
  boundedText,
  digest,
  requestId as id,
  jsonLength,
  mapOf,
  unchecked,
  wholeFrom,
} from "@shared/util/shapes";
import * as z from "zod/mini";

const MAX_INPUT_JSON_LENGTH = 500_000;
const MAX_ENTITIES = 200;
const MAX_CHANGES = 1_200;
const MAX_BACKFILLS = 20;
const MAX_BACKFILLED_RECORDS = 2_000;
const MAX_DRAFTS = 20;

const text = boundedText(500, 1);
const positive = wholeFrom(1);
const optionalText = z.optional(z.string());

const schemaModel = z.object({
  workspaceKey: text,
  entities: boundedList(
    z.object({
      key: text,
      label: text,
      /** A reference field names the entity it points to. */
      fields: mapOf(
        z.object({
          type: z.string(),
          label: optionalText,
          entity: optionalText,
          required: unchecked<boolean>(),
        }),
      ),
    }),
    MAX_ENTITIES,
  ),
});

/** The record model as a version has it, or as a proposal would make it. */
export type SchemaModel = z.infer<typeof schemaModel>;

const added = { entity: text, label: text, required: unchecked<boolean>() };

const changes = boundedList(
  z.discriminatedUnion("kind", [
    z.object({ ...added, kind: z.literal("entity") }),
    z.object({ ...added, kind: z.literal("field"), field: text, type: text }),
    z.object({ ...added, kind: z.literal("relationship"), field: text, type: text, target: text }),
  ]),
  MAX_CHANGES,
);

/** One addition to the model. */
export type SchemaChange = z.infer<typeof changes>[number];

const backfills = boundedList(
  z.object({
    sourceEntity: text,
    targetEntity: text,
    count: z.int().check(z.minimum(0), z.maximum(MAX_BACKFILLED_RECORDS)),
  }),
  MAX_BACKFILLS,
);

/** How many records have values copied into new fields. */
export type BackfillCount = z.infer<typeof backfills>[number];

const schemaVersion = z.object({
  version: positive,
  digest,
  sourceDigest: digest,
  title: text,
  actor: text,
  at: text,
  changes,
  backfills,
});

const release = z.extend(schemaVersion, {
  model: schemaModel,
  /** The versions in which each field appeared and last changed. */
  provenance: mapOf(z.object({ introduced: positive, lastChanged: positive })),
});

export type SchemaRelease = z.infer<typeof release>;

const prepareInput = z
  .strictObject({
    requestId: id,
    baseVersion: positive,
    title: text,
    rationale: text,
    // What these hold is the record service's to judge.
    entities: boundedList(z.unknown(), 20),
    fields: boundedList(z.unknown(), 100),
    backfills: boundedList(z.unknown(), MAX_BACKFILLS),
    /** With the revision, names the proposal to replace. */
    id: z.optional(id),
    revision: z.optional(positive),
  })
  .check(z.refine((input) => (input.id === undefined) === (input.revision === undefined)));

const backfill = z.object({
  sourceEntity: z.string(),
  targetEntity: z.string(),
  /** Copies only the records that have a value in this field. */
  whereNotEmpty: optionalText,
  /** What each field of the target gets: a field of the source, the id of the source, or always the same value. */
  fields: mapOf(
    z.object({ sourceField: optionalText, sourceId: unchecked<unknown>(), value: unchecked<unknown>() }),
  ),
});

/** Copies records of one entity into another. */
export type Backfill = z.infer<typeof backfill>;

/** For an entry of a proposal's `input.backfills`. */
export const validBackfill = accepts(backfill);

const selection = { id, revision: positive, digest };

const inputs = {
  state: z.strictObject({ version: z.optional(positive), proposalId: z.optional(id) }),
  prepare: prepareInput,
  review: z.strictObject({ ...selection, reviewDigest: z.optional(digest) }),
  discard: z.strictObject({ ...selection, reviewDigest: z.optional(digest) }),
  /** The digest is that of the review which the user approved. */
  apply: z.strictObject({ ...selection, reviewDigest: digest }),
};

export type SchemaAction = keyof typeof inputs;
export type SchemaInput<Action extends SchemaAction> = z.infer<(typeof inputs)[Action]>;

export function validSchemaInput<Action extends SchemaAction>(
  action: Action,
  value: unknown,
): value is SchemaInput<Action> {
  return jsonLength(value) <= MAX_INPUT_JSON_LENGTH && inputs[action].safeParse(value).success;
}

const receipt = z.object({ version: positive, digest, at: text, backfills });

const schemaProposal = z
  .object({
    id,
    revision: positive,
    digest,
    /** The version it builds on; applying it makes the next one. */
    baseVersion: positive,
    title: text,
    rationale: text,
    actor: text,
    at: text,
    model: schemaModel,
    input: z.custom<SchemaInput<"prepare">>((value) => validSchemaInput("prepare", value)),
    changes,
    status: z.enum(["draft", "applied", "discarded"]),
    review: z.optional(
      z.object({ digest, draftDigest: digest, dataDigest: digest, actor: text, at: text, backfills }),
    ),
    /** What applying it came to; nothing is asked of it before. */
    receipt: unchecked<z.infer<typeof receipt>>(),
  })
  .check(
    z.refine((proposal) => !proposal.review || proposal.review.draftDigest === proposal.digest),
    z.refine(
      (proposal) =>
        proposal.status !== "applied" ||
        receipt.safeParse(proposal.receipt).data?.version === proposal.baseVersion + 1,
    ),
  );

/** A reviewed addition to the record model. */
export type SchemaProposal = z.infer<typeof schemaProposal>;

export const validSchemaProposal = accepts(schemaProposal);

const schemaState = z.object({
  /** The version in force. */
  current: release,
  /** The version being viewed. */
  selected: release,
  versions: z.array(schemaVersion),
  drafts: boundedList(schemaProposal, MAX_DRAFTS),
  proposal: z.optional(schemaProposal),
});

export type SchemaState = z.infer<typeof schemaState>;

export const validSchemaState = accepts(schemaState);

/** What reviews, applies or discards this very revision of the proposal. */
export function schemaSelection({ id, revision, digest, review }: SchemaProposal): SchemaInput<"review"> {
  return { id, revision, digest, ...(review && { reviewDigest: review.digest }) };
}

/** What the record service may answer to a schema action. */
export const SCHEMA_ERRORS = [
  "schema-source-changed",
  "schema-version-changed",
  "invalid-schema-field",
  "required-field-needs-migration",
  "invalid-schema-proposal",
  "invalid-schema-entity",
  "existing-field-change-unsupported",
  "unknown-reference-target",
  "invalid-backfill",
  "schema-compilation-failed",
  "backfill-limit",
  "backfill-required-value",
  "backfill-reference-invalid",
  "backfill-type-invalid",
  "schema-storage-conflict",
  "schema-proposal-missing",
  "invalid-schema-selection",
  "schema-draft-changed",
  "schema-proposal-closed",
  "schema-version-missing",
  "request-conflict",
  "schema-review-required",
  "schema-data-changed",
  "schema-limit",
];
