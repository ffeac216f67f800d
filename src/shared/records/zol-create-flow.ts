import {
  accepts,
  boundedList,
  boundedText,
  jsonLength,
  mapOf,
  requestId as rowKey,
  unchecked,
} from "@shared/util/shapes";
import * as z from "zod/mini";
import {
  MAX_ROUTE_LEGS,
  MAX_STEPS,
  type TripStepRows,
  tripHandlers,
  validTripOperations,
} from "./trip-creation";
import { createInput, fieldValues, validZolCreateInput } from "./zol-create";

const MAX_STEP_FIELDS = 30;
export const MAX_RELATED_ROWS = 30;
const MAX_JSON_LENGTH = 120_000;

const shortText = boundedText(100, 1);
const fieldKeys = boundedList(shortText, MAX_STEP_FIELDS);
const handler = z.enum(tripHandlers);
const named = { id: shortText, label: shortText, fields: fieldKeys };

const step = z.discriminatedUnion("kind", [
  z
    .object({
      ...named,
      kind: z.literal("fields"),
      optional: z.boolean(),
      handler: z.optional(handler),
      maxLegs: z.optional(z.int().check(z.minimum(1), z.maximum(MAX_ROUTE_LEGS))),
    })
    .check(z.refine((fields) => fields.maxLegs === undefined || fields.handler === "trip-route")),
  z.object({
    ...named,
    kind: z.literal("operation"),
    optional: z.literal(true),
    handler,
    /** Fees to choose from; those that are no `FeePreset` are left out. */
    presets: unchecked<unknown>(),
  }),
  z.object({
    ...named,
    kind: z.literal("related"),
    optional: z.literal(true),
    entity: shortText,
    /** Whether the user may choose a record that exists. */
    allowExisting: z.boolean(),
    /** The record that links each one to the main record, by one field for either end. */
    relationship: z.object({
      entity: shortText,
      sourceField: shortText,
      targetField: shortText,
      fields: fieldKeys,
    }),
  }),
]);

export type CreationStep = z.infer<typeof step>;

const creationFlow = z.object({
  entity: shortText,
  label: shortText,
  /** "required" always sets up the main record's page; "policy" leaves that to the page templates. */
  page: z.enum(["required", "policy"]),
  steps: boundedList(step, MAX_STEPS, 1),
});

/** Creating a record in several steps, as a blueprint declares it. */
export type CreationFlow = z.infer<typeof creationFlow>;

export const validCreationFlow = accepts(creationFlow);

const relatedRow = z.strictObject({
  key: rowKey,
  /** Null for a new record. */
  existingId: z.nullable(boundedText(200)),
  values: fieldValues,
  relationshipValues: fieldValues,
});

export type RelatedRow = z.infer<typeof relatedRow>;

const createFlowInput = z.extend(createInput, {
  flowId: shortText,
  /** The blueprint that the flow was filled in against. */
  blueprint: z.strictObject({ key: shortText, version: shortText, digest: shortText, revision: shortText }),
  related: mapOf(boundedList(relatedRow, MAX_RELATED_ROWS), { max: MAX_STEPS }),
  operations: z.optional(z.custom<TripStepRows>(validTripOperations)),
});

/** Asks for all that a flow collected: the main record, those related to it, and the trip's own rows. */
export type CreateFlowInput = z.infer<typeof createFlowInput>;

export function validCreateFlowInput(value: unknown): value is CreateFlowInput {
  if (jsonLength(value) > MAX_JSON_LENGTH) return false;
  const { data } = createFlowInput.safeParse(value);
  if (!data) return false;
  const { requestId, entity, modelDigest, values, related } = data;
  // Each record is held to the limits of one that is created alone.
  return [
    values,
    ...Object.values(related).flatMap((rows) => rows.flatMap((row) => [row.values, row.relationshipValues])),
  ].every((each) => validZolCreateInput({ requestId, entity, modelDigest, values: each }));
}

const flowDraft = z.strictObject({
  input: z.custom<CreateFlowInput>(validCreateFlowInput),
  /** The index of the step that the user was on. */
  step: z.int().check(z.minimum(0), z.maximum(MAX_STEPS - 1)),
  updatedAt: z.number(),
});

/** A flow that the user hasn't submitted; its input's request id names it. */
export type FlowDraft = z.infer<typeof flowDraft>;

export const validFlowDraft = accepts(flowDraft);
