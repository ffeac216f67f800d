/*
 * Turns a request into the argument list for the comms tool. A table holds one builder for each
 * kind, and small helpers add the parts that several commands share. The entry point first deals
 * with the kinds that are not in the table, then looks up the builder and calls it. Each element
 * of the list is one argument, so a query with blanks in it stays whole.
 */
import type { BridgeRequest, IndexRequest } from "@shared/comms/comms-request";

/**
 * The memory kinds have no command. Leaving them out here means that the table needs no entry for
 * them, while every other index kind must have one.
 */
type ToolKind = Exclude<IndexRequest["kind"], "memoryPreview" | "memoryPush">;

/**
 * An empty value counts as none: name and value are left out together, so a flag never stands
 * without its value.
 */
const flag = (name: string, value: string | undefined) => (value ? [name, value] : []);

type PersonRequest = IndexRequest<"personFeeds" | "personActivity" | "personEvents">;

/**
 * The shared start of the three person commands. It already contains `--json`, so their callers
 * add further flags behind it and don't repeat it. Without a number of days, 90 are asked for.
 */
const personCommand = (name: string, { id, days = 90 }: PersonRequest) => [
  name,
  id,
  "--days",
  `${days}`,
  "--json",
];
const pageLength = (limit = 50) => ["--limit", `${limit}`];
/**
 * The request calls it a channel, the tool a source.
 */
const period = ({ end, tz, channel }: PersonRequest) => [
  ...flag("--end", end),
  ...flag("--tz", tz),
  ...flag("--source", channel),
];

/** The command line of the comms tool for each kind, word by word; the tool expects this very order. */
const COMMANDS: { [Kind in ToolKind]: (request: IndexRequest<Kind>) => string[] } = {
  status: () => ["index", "status", "--json"],
  connections: () => ["connections", "--json"],
  attention: () => ["attention", "--limit", "100", "--json"],
  focus: () => ["focus", "--by", "situation", "--limit", "100", "--json"],
  groups: () => ["group", "list", "--limit", "200", "--json"],
  reviews: () => ["group", "review", "--limit", "100", "--json"],
  peopleCandidates: () => ["people-candidates", "--limit", "100", "--json"],
  sourceProbe: () => ["doctor", "--json"],
  conversations: ({ cursor }) => ["conversations", "--limit", "100", ...flag("--cursor", cursor), "--json"],
  conversation: ({ id }) => ["conversation", id, "--limit", "100", "--json"],
  conversationPage: ({ id, limit, cursor }) => [
    "conversation",
    id,
    ...pageLength(limit),
    ...flag("--cursor", cursor),
    "--json",
  ],
  emailMessage: ({ id }) => ["email-read", id, "--json"],
  callShow: ({ id }) => ["calls", "show", id, "--json"],
  // The tool gets the bare id: "memo:42" becomes "42", and an id without the prefix stays as it
  // is.
  memoShow: ({ id }) => ["memos", "show", id.replace(/^memo:/, ""), "--json"],
  explain: ({ id }) => ["explain", id, "--json"],
  context: ({ id }) => ["context", "show", id, "--limit", "100", "--json"],
  person: ({ id }) => ["person", id, "--limit", "100", "--json"],
  showDocument: ({ id }) => ["document", "show", id, "--json"],
  personFeeds: (request) => [
    ...personCommand("person-feeds", request),
    ...pageLength(request.limit),
    ...period(request),
    ...flag("--cursor", request.cursor),
  ],
  personActivity: (request) => [
    ...personCommand("person-activity", request),
    ...period(request),
    ...flag("--feed", request.feed),
  ],
  // For the id "p1" with 7 days and the channel "calls" this gives `person-events p1 --days 7
  // --json --limit 50 --source calls`; the limit is the default, and the flags without a value are
  // gone.
  personEvents: (request) => [
    ...personCommand("person-events", request),
    ...pageLength(request.limit),
    ...period(request),
    ...flag("--feed", request.feed),
    ...flag("--day", request.day),
    ...flag("--cursor", request.cursor),
  ],
  personContactCandidates: ({ id, limit = 25, candidateId, cursor }) => [
    "person-contact-candidates",
    id,
    "--limit",
    `${limit}`,
    ...flag("--candidate-id", candidateId),
    ...flag("--cursor", cursor),
    "--json",
  ],
  search: ({ query }) => ["indexed-search", query, "--limit", "100", "--json"],
  inspectGmail: ({ id, name }) => ["document", "gmail", id, name, "--json"],

  refresh: () => ["index", "refresh", "--max-messages", "200", "--max-calls", "0", "--no-classify", "--json"],
  classifyOlder: () => ["index", "classify", "--max-calls", "25", "--limit", "100", "--json"],
  classifyNew: () => ["index", "classify", "--new-only", "--max-calls", "25", "--limit", "100", "--json"],

  // The state itself is the subcommand, so it stands before the id.
  itemState: ({ id, state, until }) => ["item", state, id, ...flag("--until", until), "--json"],
  actionCreate: ({ id, title }) => ["action-create", id, title.trim(), "--json"],
  reviewLink: ({ id, decision }) => ["group", "review", decision, id, "--json"],
  groupCreate: ({ name, topicType }) => ["group", "create", topicType, name.trim(), "--json"],
  // A known person is named by id, and the given name is then not passed at all. Otherwise the
  // trimmed name takes that place.
  personCandidateAccept: ({ id, name, personId }) => [
    "person-candidate",
    "accept",
    id,
    ...(personId === undefined ? [name.trim()] : ["--person-id", personId]),
    "--json",
  ],
  personCandidateReject: ({ id }) => ["person-candidate", "reject", id, "--json"],
  personContactReview: ({ id, candidateId, decision, cloudPointId }) => [
    "person-contact-review",
    decision,
    id,
    candidateId,
    ...flag("--cloud-point-id", cloudPointId),
    "--json",
  ],
};

export function commsArgs(request: BridgeRequest): string[] {
  if (request.kind === "topics") return ["topics", "--json"];
  // Wraps another request, whose command line is the one that counts.
  if (request.kind === "topicReader") return commsArgs(request.read);
  // Stops these kinds before the lookup, which would find no builder for them.
  if (request.kind === "memoryPreview" || request.kind === "memoryPush")
    throw new Error("Owner-private memory requests are handled in the main process");
  // The compiler can't see that the builder found fits this very request, hence the cast. It holds
  // because the key comes from the same request that is passed in.
  const command = COMMANDS[request.kind] as (request: IndexRequest) => string[];
  return command(request);
}
