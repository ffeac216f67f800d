import { isObject, isString } from "@shared/util/guards";
import { type AccountRequest, MEMORY_FIELDS } from "./account-requests";
import { type TopicRequest, validateTopicRequest } from "./topic-request";
import {
  type Accepted,
  absent,
  argumentId,
  type Check,
  commsId,
  contactCandidateId,
  type Fields,
  filledText,
  keepsRow,
  oneOf,
  optional,
  presentKeys,
  textUpTo,
  wholeBetween,
} from "./value-rules";

/** The reply to every request. */
export interface CommsEnvelope {
  schema_version: 1 | 2;
  operation: string;
  [field: string]: unknown;
}

export const MAX_TASK_TITLE = 300;
/** Of a person or a topic. */
export const MAX_GROUP_NAME = 150;

const id = argumentId;
const nothing = {};
const item = { id };
const cursor = optional(textUpTo(130));
const pageLimit = optional(wholeBetween(1, 100));

/** A memo loses its prefix on the tool's command line. */
const memoId: Check<string> = (value): value is string => id(value) && !value.startsWith("memo:-");

/** A mail's sender chose it, so it must not pass for a path or an option. */
const attachmentName: Check<string> = (value): value is string =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is refused
  isString(value) && /^(?!-)[^/\\\u0000-\u001f\u007f]{1,250}$/.test(value);

const day: Check<string> = (value): value is string => isString(value) && /^\d{4}-\d{2}-\d{2}$/.test(value);

const filter = optional(textUpTo(256));
const personPeriod = {
  id,
  days: optional(wholeBetween(1, 366)),
  limit: optional(wholeBetween(1, 200)),
  end: filter,
  tz: filter,
  channel: filter,
  feed: filter,
  day: filter,
  cursor: filter,
};

/** Keeps the type of each row apart. */
const eitherOf = <const Rows extends Fields[]>(...rows: Rows) => rows;

/** The fields of each kind besides `kind`. Where a kind has several rows, a request keeps one of them. */
const REQUEST_FIELDS = {
  status: [nothing],
  connections: [nothing],
  attention: [nothing],
  focus: [nothing],
  groups: [nothing],
  reviews: [nothing],
  peopleCandidates: [nothing],
  sourceProbe: [nothing],
  conversations: [{ cursor: optional(commsId) }],
  conversation: [item],
  conversationPage: [{ id, cursor, limit: pageLimit }],
  emailMessage: [item],
  callShow: [item],
  memoShow: [{ id: memoId }],
  explain: [item],
  context: [item],
  person: [item],
  showDocument: [item],
  personFeeds: [personPeriod],
  personActivity: [personPeriod],
  personEvents: [personPeriod],
  personContactCandidates: [{ id, candidateId: optional(contactCandidateId), cursor, limit: pageLimit }],
  search: [{ query: filledText(200) }],
  inspectGmail: [{ id, name: attachmentName }],

  refresh: [nothing],
  classifyOlder: [nothing],
  classifyNew: [nothing],

  itemState: [
    { id, state: oneOf("confirm", "defer", "complete", "reopen", "dismiss"), until: optional(day) },
  ],
  actionCreate: [{ id, title: filledText(MAX_TASK_TITLE) }],
  reviewLink: [{ id, decision: oneOf("accept", "reject") }],
  groupCreate: [
    {
      name: filledText(MAX_GROUP_NAME),
      topicType: oneOf("client", "property", "trip", "opportunity", "project", "family", "circle", "other"),
    },
  ],
  personCandidateAccept: eitherOf(
    { id, name: filledText(MAX_GROUP_NAME), personId: absent },
    { id, name: absent, personId: commsId },
  ),
  personCandidateReject: [item],
  personContactReview: eitherOf(
    { id, candidateId: contactCandidateId, decision: oneOf("accept"), cloudPointId: commsId },
    { id, candidateId: contactCandidateId, decision: oneOf("reject"), cloudPointId: absent },
  ),

  memoryPreview: [MEMORY_FIELDS.memoryPreview],
  memoryPush: [MEMORY_FIELDS.memoryPush],
} satisfies Record<string, Fields[]>;

type FieldsByKind = typeof REQUEST_FIELDS;
type PlainKind = keyof FieldsByKind;
type RequestOf<Kind extends PlainKind> = { kind: Kind } & Accepted<FieldsByKind[Kind][number]>;

/** One request about the communications index. */
export type IndexRequest<Kind extends PlainKind = PlainKind> = { [Each in Kind]: RequestOf<Each> }[Kind];

/** A read that the tool's topics are told about. */
export interface TopicReaderRequest {
  kind: "topicReader";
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

const hasOnly = (value: object, ...keys: string[]) => presentKeys(value).every((key) => keys.includes(key));

const isIndexRequest = (value: Record<string, unknown>): value is IndexRequest =>
  isString(value.kind) &&
  Object.hasOwn(REQUEST_FIELDS, value.kind) &&
  REQUEST_FIELDS[value.kind as PlainKind].some((row) => keepsRow(value, row));

function validateReaderRequest({ read }: Record<string, unknown>): TopicReaderRequest {
  if (!isObject(read) || (read.kind !== "conversationPage" && read.kind !== "emailMessage"))
    throw new Error("Invalid topic reader");
  return { kind: "topicReader", read: validateCommsRequest(read) as TopicReaderRequest["read"] };
}

/** Fails with words for the user. */
export function validateCommsRequest(value: unknown): BridgeRequest {
  if (isObject(value)) {
    if (value.kind === "topics" && hasOnly(value, "kind", "request"))
      return { kind: "topics", request: validateTopicRequest(value.request) };
    if (value.kind === "topicReader" && hasOnly(value, "kind", "read")) return validateReaderRequest(value);
    if (isIndexRequest(value)) return value;
  }
  throw new Error("Invalid comms request");
}
