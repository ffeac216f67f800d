import { zolReference } from "@shared/content/workspace-references";
import {
  accepts,
  anyObject,
  boundedList,
  boundedText,
  fieldKey,
  jsonLength,
  mapOf,
  requestId,
  scalar,
  unchecked,
} from "@shared/util/shapes";
import * as z from "zod/mini";
import { type BlueprintState, validBlueprintState } from "./blueprint-state";
import { EVIDENCE_LIMITS, validEvidenceUploads } from "./evidence-files";
import { referenceOf } from "./record-reference";
import { TRAVEL_ACTIONS, type TravelOperations, validTravelOperations } from "./travel-operations";
import { stateList, staysInWorkspace, tripState } from "./trip-operation-state";

const MAX_EDIT_JSON_LENGTH = 30_000;
const MAX_OPERATION_JSON_LENGTH = 100_000;

const filledText = z.string().check(z.minLength(1));
/** Counts the changes of a state; sent back with whatever was built on it. */
export const stateRevision = z.string().check(z.regex(/^[0-9]+$/));

const targets = {
  brief: { kind: z.literal("brief"), reference: zolReference },
  trip: { kind: z.literal("trip"), reference: zolReference },
  defaults: { kind: z.literal("defaults"), reference: z.null() },
  blueprint: { kind: z.literal("blueprint"), reference: z.null() },
  /** Of the whole workspace, or of one record. */
  travelOperations: {
    kind: z.literal("travel-operations"),
    reference: z.nullable(referenceOf("trip", "client", "supplier")),
  },
};

const operationRead = z.discriminatedUnion("kind", [
  z.object(targets.brief),
  z.object(targets.trip),
  z.object(targets.defaults),
  z.object(targets.blueprint),
  z.object(targets.travelOperations),
]);

/** Which state is read or changed. */
export type OperationReadInput = z.infer<typeof operationRead>;

export const validOperationRead = accepts(operationRead);

/** The actions that may carry files. */
const EVIDENCE_ACTIONS = ["evidence", "confirm", "attach-evidence", "record-contract"] as const;

const OPERATION_ACTIONS = [
  ...TRAVEL_ACTIONS,
  ...EVIDENCE_ACTIONS,
  "save",
  "edit-setup",
  "save-fee",
  "apply",
  "propose",
  "start-draft",
  "add-item",
  "remove-item",
  "discard-change",
  "review",
  "approve",
  "cancel",
  "delivery",
  "reconcile",
  "log-activity",
  "accept",
] as const;

export type OperationAction = (typeof OPERATION_ACTIONS)[number];

const action = z.object({
  requestId,
  modelDigest: filledText,
  revision: stateRevision,
  action: z.enum(OPERATION_ACTIONS),
  values: anyObject,
});

/** One action on a state, built on the revision that was read. */
export type OperationInput = OperationReadInput & z.infer<typeof action>;

const INPUT_KEYS = new Set(["kind", "reference", ...Object.keys(action.shape)]);

const evidenceValues = z.object({
  attachments: z.optional(z.custom(validEvidenceUploads)),
  /** Files that are records already. */
  attachmentIds: z.optional(boundedList(boundedText(500, 1), EVIDENCE_LIMITS.count)),
});

export function validOperationInput(value: unknown): value is OperationInput {
  const { data } = action.safeParse(value);
  if (!data || !validOperationRead(value) || !Object.keys(value).every((key) => INPUT_KEYS.has(key)))
    return false;
  const takesFiles = value.kind === "trip" && (EVIDENCE_ACTIONS as readonly string[]).includes(data.action);
  if (jsonLength(value) > (takesFiles ? EVIDENCE_LIMITS.json : MAX_OPERATION_JSON_LENGTH)) return false;
  return takesFiles
    ? evidenceValues.safeParse(data.values).success
    : data.values.attachments === undefined && data.values.attachmentIds === undefined;
}

const editInput = z.strictObject({
  requestId,
  modelDigest: filledText,
  reference: zolReference,
  /** The record's own revision. */
  revision: filledText,
  action: z.enum(["update", "remove", "restore"]),
  values: mapOf(scalar, { key: fieldKey }),
});

/** One change to one record. */
export type EditInput = z.infer<typeof editInput>;

export const validEditInput = accepts(editInput, MAX_EDIT_JSON_LENGTH);

const common = {
  revision: stateRevision,
  /** Whether the user may change what new briefs start with. */
  canManageDefaults: z.boolean(),
  authorityId: z.string(),
  workspaceId: z.string(),
  /** Of the model that the state was read under; sent back with what is built on it. */
  modelDigest: unchecked<string>(),
};
const optionalText = z.optional(z.string());

const operationState = z.discriminatedUnion("kind", [
  z.object({
    ...common,
    ...targets.brief,
    data: z.object({
      sections: stateList(z.object({ label: z.string(), text: z.string() })),
      updatedBy: optionalText,
      updatedAt: optionalText,
    }),
  }),
  z.object({
    ...common,
    ...targets.defaults,
    /** Section headings, by the entity's key. */
    data: z.object({ templates: mapOf(stateList(z.string())) }),
  }),
  z.object({
    ...common,
    ...targets.blueprint,
    data: z.object({ blueprint: z.custom<BlueprintState>(validBlueprintState) }),
  }),
  z.object({
    ...common,
    ...targets.travelOperations,
    data: z.object({ operations: z.custom<TravelOperations>(validTravelOperations) }),
  }),
  z.extend(tripState, { ...common, ...targets.trip }),
]);

/** What the record service tells of a state, for a read and after each operation. */
export type OperationState = z.infer<typeof operationState>;
export type TripOperationState = Extract<OperationState, { kind: "trip" }>;
export type TravelOperationsState = Extract<OperationState, { kind: "travel-operations" }>;

export function validOperationState(value: unknown): value is OperationState {
  const { data } = operationState.safeParse(value);
  return data !== undefined && (data.kind !== "trip" || staysInWorkspace(data, data));
}
