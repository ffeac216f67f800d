/*
 * Checks requests about the communications index at run time and derives their static types from
 * the same table of schemas. A value enters through `validateCommsRequest`, which tries the two
 * wrapping kinds, `topics` and `topicReader`, then looks the kind up in the table, and throws when
 * nothing fits. Account requests belong to the type of what the page may ask, but apart from the
 * two memory kinds, whose fields are shared, they are refused here, so they have to be picked out
 * before.
 */
import { isObject, isString } from "@shared/util/guards";
import { boundedText, filledText } from "@shared/util/shapes";
import * as z from "zod/mini";
import { type AccountRequest, MEMORY_FIELDS } from "./account-requests";
import { MAX_GROUP_NAME, MAX_TASK_TITLE } from "./limits";
import { absent, argumentId, commsId, fieldsOf, matching, nothing } from "./request-parts";
import { type TopicRequest, validateTopicRequest } from "./topic-request";

/** The reply to every request. */
export interface CommsEnvelope {
  schema_version: 1 | 2;
  operation: string;
  /**
   * Typed as unknown, so a reader has to narrow each further field before using it.
   */
  [field: string]: unknown;
}

/**
 * Both ends are included, and fractions are refused: with 1 and 100, the values 1 and 100 pass
 * while 0, 101 and 2.5 fail.
 */
const wholeBetween = (min: number, max: number) => z.int().check(z.minimum(min), z.maximum(max));

const id = argumentId;
/**
 * Strict, so a request with any field besides `id` is refused rather than passed on with the extra
 * one.
 */
const item = z.strictObject({ id });
const cursor = z.optional(boundedText(130));
const limit = z.optional(wholeBetween(1, 100));

/** A memo loses its prefix on the tool's command line. */
const memoId = id.check(z.refine((value) => !value.startsWith("memo:-")));

/** A mail's sender chose it, so it must not pass for a path or an option. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is refused
const attachmentName = matching(/^(?!-)[^/\\\u0000-\u001f\u007f]{1,250}$/);

/**
 * Bounds the length only. Whether a day or a time zone makes sense isn't checked at this point.
 */
const filter = z.optional(boundedText(256));
const personPeriod = z.strictObject({
  id,
  days: z.optional(wholeBetween(1, 366)),
  limit: z.optional(wholeBetween(1, 200)),
  end: filter,
  tz: filter,
  channel: filter,
  feed: filter,
  day: filter,
  cursor: filter,
});

/**
 * Anchored at both ends and lower case only: "contact:" and 24 hex digits, 32 characters in all.
 */
const contactCandidateId = matching(/^contact:[0-9a-f]{24}$/);
/**
 * Shared by creating a group and accepting a candidate, so both keep to the same length.
 */
const groupName = filledText(MAX_GROUP_NAME);

/** All that a request of each kind holds besides `kind`. */
const REQUEST_FIELDS = {
  status: nothing,
  connections: nothing,
  attention: nothing,
  focus: nothing,
  groups: nothing,
  reviews: nothing,
  peopleCandidates: nothing,
  sourceProbe: nothing,
  conversations: z.strictObject({ cursor: z.optional(commsId) }),
  conversation: item,
  conversationPage: z.strictObject({ id, cursor, limit }),
  emailMessage: item,
  callShow: item,
  memoShow: z.strictObject({ id: memoId }),
  explain: item,
  context: item,
  person: item,
  showDocument: item,
  personFeeds: personPeriod,
  personActivity: personPeriod,
  personEvents: personPeriod,
  personContactCandidates: z.strictObject({
    id,
    candidateId: z.optional(contactCandidateId),
    cursor,
    limit,
  }),
  search: z.strictObject({ query: filledText(200) }),
  inspectGmail: z.strictObject({ id, name: attachmentName }),

  refresh: nothing,
  classifyOlder: nothing,
  classifyNew: nothing,

  itemState: z.strictObject({
    id,
    state: z.enum(["confirm", "defer", "complete", "reopen", "dismiss"]),
    until: z.optional(matching(/^\d{4}-\d{2}-\d{2}$/)),
  }),
  actionCreate: z.strictObject({ id, title: filledText(MAX_TASK_TITLE) }),
  reviewLink: z.strictObject({ id, decision: z.enum(["accept", "reject"]) }),
  groupCreate: z.strictObject({
    name: groupName,
    topicType: z.enum(["client", "property", "trip", "opportunity", "project", "family", "circle", "other"]),
  }),
  personCandidateAccept: z.union([
    z.strictObject({ id, name: groupName, personId: absent }),
    z.strictObject({ id, name: absent, personId: commsId }),
  ]),
  personCandidateReject: item,
  personContactReview: z.union([
    z.strictObject({
      id,
      candidateId: contactCandidateId,
      decision: z.literal("accept"),
      cloudPointId: commsId,
    }),
    z.strictObject({
      id,
      candidateId: contactCandidateId,
      decision: z.literal("reject"),
      cloudPointId: absent,
    }),
  ]),

  ...MEMORY_FIELDS,
};

/**
 * Taken from the table, so a new entry there widens the type and the run-time check together.
 */
type IndexKind = keyof typeof REQUEST_FIELDS;

/** One request about the communications index. */
export type IndexRequest<Kind extends IndexKind = IndexKind> = {
  /**
   * Mapping over the kinds and indexing the result gives a union with one member per kind, so a
   * test of `kind` also narrows the other fields.
   */
  [Each in Kind]: { kind: Each } & z.infer<(typeof REQUEST_FIELDS)[Each]>;
}[Kind];

/** A read that the tool's topics are told about. */
export interface TopicReaderRequest {
  kind: "topicReader";
  /**
   * The same two kinds that `validateReaderRequest` lets through; its cast relies on the two lists
   * agreeing.
   */
  read: IndexRequest<"conversationPage" | "emailMessage">;
}

interface TopicsRequest {
  kind: "topics";
  request: TopicRequest;
}

/** What the bridge serves, and `validateCommsRequest` accepts. */
export type BridgeRequest = IndexRequest | TopicReaderRequest | TopicsRequest;

/** All that the page may ask. */
export type CommsRequest = BridgeRequest | AccountRequest;

/** How the comms tool names its reply to each kind. Any of three names answers `explain`. */
export const EXPECTED_OPERATION = {
  status: "index_status",
  connections: "connection_health",
  attention: "attention",
  focus: "grouped_focus",
  groups: "groups",
  reviews: "group_review",
  peopleCandidates: "people_candidates",
  sourceProbe: "doctor",
  conversations: "indexed_conversations",
  conversation: "indexed_conversation",
  conversationPage: "indexed_conversation",
  emailMessage: "email_message",
  callShow: "calls_detail",
  memoShow: "memos_show",
  explain: "detail",
  context: "context",
  person: "person",
  showDocument: "document",
  personFeeds: "person_feeds",
  personActivity: "person_activity",
  personEvents: "person_events",
  personContactCandidates: "person_contact_candidates",
  search: "indexed_search",
  inspectGmail: "document",
  refresh: "index",
  classifyOlder: "index",
  classifyNew: "index",
  itemState: "updated",
  actionCreate: "updated",
  reviewLink: "updated",
  groupCreate: "groups",
  personCandidateAccept: "groups",
  personCandidateReject: "groups",
  personContactReview: "updated",
  pickDocument: "document",
  memoryPreview: "memory_preview",
  memoryPush: "memory_pushed",
  aiConsentStatus: "ai_consent",
  aiConsentGrant: "ai_consent",
  aiConsentRevoke: "ai_consent",
} as const;

/** Whether it has one field besides `kind`, or none. */
const holdsOnly = (request: object, name: string) =>
  Object.keys(fieldsOf(request, "kind")).every((key) => key === name);

/**
 * `Object.hasOwn` keeps a kind such as "toString" from finding something inherited by the table.
 * `kind` is taken off before parsing because the strict schemas don't name it and would refuse it.
 */
const isIndexRequest = (value: Record<string, unknown>): value is IndexRequest =>
  isString(value.kind) &&
  Object.hasOwn(REQUEST_FIELDS, value.kind) &&
  REQUEST_FIELDS[value.kind as IndexKind].safeParse(fieldsOf(value, "kind")).success;

function validateReaderRequest({ read }: Record<string, unknown>): TopicReaderRequest {
  // Tested before the inner request is validated, so a reader can't hold another reader or a
  // topics request, and the recursion ends after one step.
  if (!isObject(read) || (read.kind !== "conversationPage" && read.kind !== "emailMessage"))
    throw new Error("Invalid topic reader");
  return { kind: "topicReader", read: validateCommsRequest(read) as TopicReaderRequest["read"] };
}

/** Fails with words for the user. */
export function validateCommsRequest(value: unknown): BridgeRequest {
  if (isObject(value)) {
    // With a further field beside `request` this is passed over, and since the table has no
    // `topics`, the request ends at the general refusal below.
    if (value.kind === "topics" && holdsOnly(value, "request"))
      return { kind: "topics", request: validateTopicRequest(value.request) };
    if (value.kind === "topicReader" && holdsOnly(value, "read")) return validateReaderRequest(value);
    // The caller's own object goes back, not a parsed copy, whereas the two wrapping kinds are
    // built anew.
    if (isIndexRequest(value)) return value;
  }
  throw new Error("Invalid comms request");
}
