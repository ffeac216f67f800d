/*
 * Checks an unknown value as a request on the user's topics before anything acts on it. The
 * operation's name picks one strict schema out of a table, and with it a size limit; the other
 * fields are then parsed against that schema. The parse serves only to find faults: the caller
 * gets back the very value it passed in, or an error whose message can be shown to the user.
 */
import { isObject, isString } from "@shared/util/guards";
import { jsonLength, unchecked } from "@shared/util/shapes";
import * as z from "zod/mini";
import { fieldsOf, nothing } from "./request-parts";

const MAX_REQUEST_LENGTH = 262_144;
const MAX_AUDIO_REQUEST_LENGTH = 12_582_912;

const SCOPES = ["personal", "family", "work", "all"] as const;
const MODES = ["recorded", "retrospective"] as const;

export type TopicScope = (typeof SCOPES)[number];
export type TopicMode = (typeof MODES)[number];

/**
 * Type check and pattern carry the same words, so an id that is missing, empty or malformed is
 * refused alike.
 */
const request_id = z
  .string("Request ID required")
  .check(z.regex(/^[A-Za-z0-9_:.-]{1,160}$/, "Request ID required"));

/**
 * Optional, so the schemas let a request pass that names no topic or proposal; only an id that is
 * there must fit the pattern.
 */
const identifier = z.optional(
  z
    .string("Invalid topic identifier")
    .check(z.regex(/^[A-Za-z0-9_:@./+-]{1,256}$/, "Invalid topic identifier")),
);
const topic = { topic_id: identifier, expected_revision: identifier };
const proposal = { proposal_id: identifier, expected_digest: identifier, expected_revision: identifier };

const scope = z.optional(z.enum(SCOPES, "Invalid scope"));
const mode = z.optional(z.enum(MODES, "Invalid historical mode"));
/**
 * Takes what `Date.parse` can read and keeps it as the text that was sent.
 */
const cutoff = z.optional(
  z.string("Invalid cutoff").check(z.refine((text) => !Number.isNaN(Date.parse(text)), "Invalid cutoff")),
);

/** Means something to the comms tool alone. */
const theirs = unchecked<unknown>();

/** What each operation on the user's topics takes besides `op`. The first field at fault words the refusal. */
const TOPIC_FIELDS = {
  list: z.strictObject({ scope }),
  group_seed: z.strictObject({ group_id: theirs }),
  show: z.strictObject({ topic_id: identifier, mode, cutoff }),
  editions: nothing,
  sources: z.strictObject({ query: theirs }),
  recordings: nothing,
  import_records: z.strictObject({ request_id }),
  create: z.strictObject({
    request_id,
    scope,
    title: theirs,
    sources: theirs,
    transcript: theirs,
    authority_ref: theirs,
  }),
  propose: z.strictObject({ request_id, ...topic, changes: theirs }),
  amend: z.strictObject({ request_id, ...proposal, changes: theirs }),
  review: z.strictObject({ request_id, ...proposal, decision: theirs, selected: theirs, until_at: theirs }),
  feedback: z.strictObject({
    request_id,
    ...topic,
    expected_sources: theirs,
    transcript: theirs,
    parent: theirs,
    audio: theirs,
  }),
  suggest: z.strictObject({ request_id, ...topic, feedback_id: identifier }),
  discover: z.strictObject({ request_id, ...topic }),
  prepare: z.strictObject({ request_id, ...topic }),
  brief: z.strictObject({ request_id, scope }),
  audio: z.strictObject({ request_id, ...topic, mime: theirs, data: theirs }),
  transcribe: z.strictObject({ request_id, source_id: identifier }),
  evaluate: z.strictObject({
    request_id,
    expected_digest: identifier,
    action: theirs,
    dataset_id: theirs,
    cases: theirs,
    labels: theirs,
    cohort: theirs,
    outputs: theirs,
  }),
};

export type TopicOp = keyof typeof TOPIC_FIELDS;
/**
 * A union with one member for each operation, so a test of `op` also narrows the other fields.
 */
export type TopicRequest = {
  [Op in TopicOp]: { op: Op } & z.infer<(typeof TOPIC_FIELDS)[Op]>;
}[TopicOp];

/**
 * Own keys only: with `in`, an inherited name such as "toString" would pass for an operation.
 */
const isOp = (op: unknown): op is TopicOp => isString(op) && Object.hasOwn(TOPIC_FIELDS, op);

const maxLengthOf = (op: TopicOp) => (op === "audio" ? MAX_AUDIO_REQUEST_LENGTH : MAX_REQUEST_LENGTH);

/** Fails with words for the user. */
export function validateTopicRequest(value: unknown): TopicRequest {
  // The order matters, as the limit can be looked up only once `op` is known to be valid.
  if (!isObject(value) || !isOp(value.op) || jsonLength(value) > maxLengthOf(value.op))
    throw new Error("Invalid topic request");
  // `op` is taken out first, since the strict schemas don't list it and would report it as an
  // unknown key.
  const issues = TOPIC_FIELDS[value.op].safeParse(fieldsOf(value, "op")).error?.issues ?? [];
  // An unknown key outweighs a bad field: `{ op: "list", scope: "x", extra: 1 }` fails with the
  // general words, not with "Invalid scope".
  if (issues.some(({ code }) => code === "unrecognized_keys")) throw new Error("Invalid topic request");
  if (issues[0]) throw new Error(issues[0].message);
  return value as TopicRequest;
}
