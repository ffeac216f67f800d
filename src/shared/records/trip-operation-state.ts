/*
 * Describes the plan of a trip as zod schemas: its versions, the orders that change them with
 * their booking tasks and evidence, the contract and fee history, and beside these what the
 * records say now. Small schemas are built first and nested upwards into tripState, and the
 * exported types are inferred from them, so an edit to a schema changes its type too. Parsing
 * checks shapes; staysInWorkspace is a separate step that takes a value of that shape and compares
 * the references inside it with one workspace.
 */
import { zolReference } from "@shared/content/workspace-references";
import { anyObject, boundedList, digest, mapOf, unchecked, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { EVIDENCE_LIMITS, evidenceAttachment } from "./evidence-files";
import { belongsToWorkspace, type ZolWorkspace } from "./record-reference";
import { type TripItemPlanning, tripItemPlanning } from "./trip-item-planning";

const MAX_LIST = 1_000;

/**
 * The cap applies to one list, not to a sum: the changes and the tasks of an order are counted
 * separately.
 */
export const stateList = <Item extends z.ZodMiniType>(item: Item) => boundedList(item, MAX_LIST);
const text = z.string();
/**
 * Null passes but a missing key fails. optionalText is the reverse: it takes a missing key and
 * refuses null, so the two can't be swapped.
 */
const textOrNull = z.nullable(text);
const optionalText = z.optional(text);
const timing = z.object({ date: textOrNull, time: textOrNull });
const attachments = boundedList(evidenceAttachment, EVIDENCE_LIMITS.count);

/**
 * Plan versions and the observed state share this shape, so a planned item can be compared with
 * its record field by field. A new required field would also refuse versions that were written
 * without it.
 */
const arrangement = z.object({
  reference: zolReference,
  id: text,
  title: text,
  revision: text,
  status: text,
  date: textOrNull,
  time: textOrNull,
  planning: z.optional(tripItemPlanning),
  /** Where the planning doesn't name the leg. */
  legId: unchecked<string | null>(),
  supplier: textOrNull,
  cost: z.nullable(z.number()),
});

/** A part of the journey, in one place. */
export interface RouteLeg {
  id: string;
  label: string;
  /** The record of its place. */
  destination?: string | null;
  start?: string | null;
  end?: string | null;
}

/**
 * The capacity has one allowed value, so an approval given in any other capacity fails to parse.
 */
const approval = z.object({
  capacity: z.literal("staff_on_behalf"),
  by: text,
  clientName: text,
  at: text,
  reviewDigest: text,
  revision: text,
  note: text,
});

const planVersion = z.object({
  number: z.int(),
  kind: z.enum(["observed", "approved"]),
  createdAt: text,
  items: stateList(arrangement),
  approval: z.optional(approval),
});

const changed = { id: text, title: text };

/**
 * The operation decides which side is null: an addition has no before, a removal no after. A
 * change without an operation counts as an amendment and needs both timings, so { before: null,
 * after: { date: "2025-05-01", time: null } } passes as "add" but matches nothing once the
 * operation is left out.
 */
const planChange = z.union([
  z.object({
    ...changed,
    operation: z.literal("add"),
    before: z.null(),
    after: timing,
    details: tripItemPlanning,
  }),
  z.object({
    ...changed,
    operation: z.literal("remove"),
    before: timing,
    after: z.null(),
    details: unchecked<undefined>(),
  }),
  z.object({
    ...changed,
    operation: z.optional(z.literal("amend")),
    before: timing,
    after: timing,
    details: unchecked<TripItemPlanning>(),
  }),
]);

const evidence = z.object({
  source: z.optional(z.enum(["existing_confirmation", "request_follow_up"])),
  /** "cancelled" where the supplier confirmed a cancellation. */
  outcome: unchecked<string>(),
  attachments: z.optional(attachments),
  date: textOrNull,
  time: textOrNull,
  reference: text,
  by: text,
  at: text,
});

/**
 * A plain object rather than a schema, so that bookingTask can spread it into both of its
 * variants.
 */
const taskParts = {
  id: text,
  itemId: text,
  title: text,
  delivery: z.enum(["pending", "sent", "failed", "uncertain"]),
  accepted: z.boolean(),
  evidence: z.nullable(evidence),
  /** The later order that took the task's place. */
  supersededBy: z.optional(z.object({ version: wholeFrom(1), orderId: text })),
  observedRevision: optionalText,
  acceptedAt: optionalText,
  acceptedBy: optionalText,
  activities: z.optional(
    stateList(z.object({ kind: z.enum(["email", "call", "note"]), note: text, at: text, by: text })),
  ),
  evidenceHistory: z.optional(stateList(evidence)),
  evidenceAdditions: z.optional(stateList(z.object({ at: text, by: text, reference: text, attachments }))),
  attempts: z.optional(
    stateList(
      z.object({
        at: text,
        by: text,
        outcome: text,
        reference: text,
        /** It tells what became of an attempt whose outcome nobody knew. */
        reconciled: unchecked<boolean>(),
      }),
    ),
  ),
};

/**
 * Expected is null for a removal, as no timing is left to confirm, and a timing otherwise. Code
 * can narrow on the operation, but has to treat a missing one like "add" or "amend".
 */
const bookingTask = z.union([
  z.object({ ...taskParts, operation: z.literal("remove"), expected: z.null() }),
  z.object({ ...taskParts, operation: z.optional(z.enum(["add", "amend"])), expected: timing }),
]);

/**
 * The base version may be 0, like the current version of a trip that has nothing approved yet,
 * while the version of an order starts at 1.
 */
const order = z.object({
  id: text,
  reason: text,
  workStart: textOrNull,
  workEnd: textOrNull,
  kind: z.optional(z.enum(["initial", "change"])),
  number: wholeFrom(0),
  baseVersion: z.optional(wholeFrom(0)),
  version: z.optional(wholeFrom(1)),
  status: z.enum(["draft", "reviewed", "approved", "implemented", "cancelled"]),
  approvalDigest: z.optional(digest),
  changes: stateList(planChange),
  tasks: stateList(bookingTask),
  /** The booking that each change became, by the change's id. Where there is none, both have the same id. */
  bindings: unchecked<Record<string, string>>(),
  review: z.nullable(z.object({ digest: text, by: text, at: text })),
  approval: z.optional(approval),
});

/**
 * Attachments are required here, unlike in booking evidence, so an event without files carries an
 * empty list.
 */
const contractEvent = z.object({
  kind: z.enum(["sent", "signed", "note"]),
  method: z.enum(["email", "portal", "in_person", "other"]),
  id: text,
  occurredAt: text,
  at: text,
  by: text,
  link: text,
  note: text,
  attachments,
});

/**
 * Amounts are numbers here, not the typed text of the creation rows. In a history event either
 * side may be null whatever its kind says, so readers have to check both.
 */
const feeSnapshot = z.nullable(
  z.object({
    id: text,
    values: mapOf(z.union([z.null(), text, z.number()])),
    installments: stateList(z.object({ label: text, amount: z.number(), due: text })),
  }),
);

const feeHistoryEvent = z.object({
  kind: z.enum(["added", "updated", "removed"]),
  id: text,
  at: text,
  by: text,
  reason: text,
  before: feeSnapshot,
  after: feeSnapshot,
});

/**
 * Legs, fees and installments share this row, which lets staysInWorkspace read the reference of
 * all three in the same way.
 */
const setupRow = z.object({
  reference: zolReference,
  title: text,
  revision: text,
  values: anyObject,
  references: anyObject,
});

const setup = z.object({
  revision: text,
  canRoute: z.boolean(),
  canFees: z.boolean(),
  legs: stateList(setupRow),
  fees: stateList(setupRow),
  installments: stateList(setupRow),
});

/** What only the state of a trip holds. */
export const tripState = z.object({
  data: z.object({
    versioning: z.optional(z.literal("approval-v1")),
    /** The latest approved version; 0 while there is only what was observed. */
    current: wholeFrom(0),
    versions: stateList(planVersion),
    orders: stateList(order),
    contractEvents: z.optional(stateList(contractEvent)),
    feeHistory: z.optional(stateList(feeHistoryEvent)),
  }),
  setup: z.optional(setup),
  tripDates: z.optional(z.object({ start: textOrNull, end: textOrNull })),
  bookingDetails: z.optional(stateList(z.object({ id: text, kind: textOrNull }))),
  /** What the records say now. */
  observed: z.object({
    items: stateList(arrangement),
    tripRevision: text,
    client: z.nullable(z.object({ reference: zolReference, title: text })),
    route: unchecked<RouteLeg[]>(),
  }),
});

type TripState = z.infer<typeof tripState>;

export type TripArrangement = z.infer<typeof arrangement>;
/** When something takes place, as far as it is known. */
export type TripTiming = z.infer<typeof timing>;
/** An approval that staff recorded on the client's behalf. */
export type StaffApproval = z.infer<typeof approval>;
export type TripPlanVersion = z.infer<typeof planVersion>;
export type PlanChange = z.infer<typeof planChange>;
export type BookingEvidence = z.infer<typeof evidence>;
export type BookingTask = z.infer<typeof bookingTask>;
export type TripOrder = z.infer<typeof order>;
export type ContractEvent = z.infer<typeof contractEvent>;
export type FeeSnapshot = z.infer<typeof feeSnapshot>;
export type FeeHistoryEvent = z.infer<typeof feeHistoryEvent>;
export type TripSetupState = z.infer<typeof setup>;

/** Every record that a trip's state names is of the workspace that the state is from. */
export function staysInWorkspace({ data, observed, setup }: TripState, workspace: ZolWorkspace): boolean {
  const tasks = data.orders.flatMap((each) => each.tasks);
  // Gathers whatever may carry attachments, without sorting out the gaps: a task with null
  // evidence and two history entries adds three members, one of them null. The optional chaining
  // below skips such members and those without attachments.
  const withFiles = [
    ...tasks.flatMap((task) => [
      task.evidence,
      ...(task.evidenceHistory ?? []),
      ...(task.evidenceAdditions ?? []),
    ]),
    ...(data.contractEvents ?? []),
  ];
  // Flattens everything to objects with a reference, so that one test covers them all. A single
  // reference from elsewhere gives false, and an empty list gives true. A new part of the state
  // that holds references has to be added here, or it goes unchecked.
  return [
    ...data.versions.flatMap((version) => version.items),
    ...observed.items,
    ...(observed.client ? [observed.client] : []),
    ...withFiles.flatMap((entry) => entry?.attachments ?? []),
    ...(setup ? [...setup.legs, ...setup.fees, ...setup.installments] : []),
  ].every(({ reference }) => belongsToWorkspace(reference, workspace));
}
