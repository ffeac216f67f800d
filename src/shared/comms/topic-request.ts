import { isObject, isString } from "@shared/util/guards";
import { jsonLength } from "@shared/util/shapes";
import { presentKeys } from "./value-rules";

const MAX_REQUEST_LENGTH = 262_144;
const MAX_AUDIO_REQUEST_LENGTH = 12_582_912;

/** What each operation on the user's topics takes. Those that take a `request_id` can't do without. */
const TOPIC_FIELDS = {
  list: ["scope"],
  group_seed: ["group_id"],
  show: ["topic_id", "cutoff", "mode"],
  editions: [],
  sources: ["query"],
  recordings: [],
  import_records: ["request_id"],
  create: ["request_id", "title", "scope", "sources", "transcript", "authority_ref"],
  propose: ["request_id", "topic_id", "expected_revision", "changes"],
  amend: ["request_id", "proposal_id", "expected_digest", "expected_revision", "changes"],
  review: [
    "request_id",
    "proposal_id",
    "expected_digest",
    "expected_revision",
    "decision",
    "selected",
    "until_at",
  ],
  feedback: [
    "request_id",
    "topic_id",
    "expected_revision",
    "expected_sources",
    "transcript",
    "parent",
    "audio",
  ],
  suggest: ["request_id", "topic_id", "expected_revision", "feedback_id"],
  discover: ["request_id", "topic_id", "expected_revision"],
  prepare: ["request_id", "topic_id", "expected_revision"],
  brief: ["request_id", "scope"],
  audio: ["request_id", "topic_id", "expected_revision", "mime", "data"],
  transcribe: ["request_id", "source_id"],
  evaluate: ["request_id", "action", "dataset_id", "cases", "labels", "expected_digest", "cohort", "outputs"],
} as const;

const IDENTIFIER_FIELDS = [
  "topic_id",
  "proposal_id",
  "expected_revision",
  "expected_digest",
  "feedback_id",
  "source_id",
] as const;
const SCOPES = ["personal", "family", "work", "all"] as const;
const MODES = ["recorded", "retrospective"] as const;

export type TopicOp = keyof typeof TOPIC_FIELDS;
export type TopicScope = (typeof SCOPES)[number];
export type TopicMode = (typeof MODES)[number];

/** The fields that the host examines; the others mean something to the comms tool alone. */
interface ExaminedFields extends Record<(typeof IDENTIFIER_FIELDS)[number], string> {
  scope: TopicScope;
  mode: TopicMode;
  cutoff: string;
}

type RequestOf<Op extends TopicOp, Field extends string = (typeof TOPIC_FIELDS)[Op][number]> = { op: Op } & {
  [Name in Extract<Field, "request_id">]: string;
} & {
  [Name in Exclude<Field, "request_id">]?: Name extends keyof ExaminedFields ? ExaminedFields[Name] : unknown;
};

export type TopicRequest = { [Op in TopicOp]: RequestOf<Op> }[TopicOp];

const isOp = (op: unknown): op is TopicOp => isString(op) && Object.hasOwn(TOPIC_FIELDS, op);

const matches = (pattern: RegExp, value: unknown) => isString(value) && pattern.test(value);

function keepsFields(value: unknown): value is Record<string, unknown> & { op: TopicOp } {
  if (!isObject(value) || !isOp(value.op)) return false;
  const allowed: readonly string[] = ["op", ...TOPIC_FIELDS[value.op]];
  const maxLength = value.op === "audio" ? MAX_AUDIO_REQUEST_LENGTH : MAX_REQUEST_LENGTH;
  return presentKeys(value).every((key) => allowed.includes(key)) && jsonLength(value) <= maxLength;
}

/** Fails with words for the user. */
export function validateTopicRequest(value: unknown): TopicRequest {
  if (!keepsFields(value)) throw new Error("Invalid topic request");
  const { op, request_id, scope, mode, cutoff } = value;
  const fields: readonly string[] = TOPIC_FIELDS[op];
  if (fields.includes("request_id") && !matches(/^[A-Za-z0-9_:.-]{1,160}$/, request_id))
    throw new Error("Request ID required");
  for (const name of IDENTIFIER_FIELDS) {
    if (value[name] !== undefined && !matches(/^[A-Za-z0-9_:@./+-]{1,256}$/, value[name]))
      throw new Error("Invalid topic identifier");
  }
  if (scope !== undefined && !SCOPES.includes(scope as TopicScope)) throw new Error("Invalid scope");
  if (mode !== undefined && !MODES.includes(mode as TopicMode)) throw new Error("Invalid historical mode");
  if (cutoff !== undefined && !(isString(cutoff) && !Number.isNaN(Date.parse(cutoff))))
    throw new Error("Invalid cutoff");
  return value as TopicRequest;
}
