import { commsArgs } from "@main/comms/comms-args";
import { accountRequest } from "@shared/comms/account-requests";
import { validateCommsRequest } from "@shared/comms/comms-request";
import { expect, test } from "vitest";

const DIGEST = "a".repeat(64);
const CANDIDATE = `contact:${"0".repeat(24)}`;
const COMMS = "Invalid comms request";

const page = { kind: "conversationPage", id: "c" };
const feeds = { kind: "personFeeds", id: "person:ada" };
const review = { kind: "personContactReview", id: "person:ada", candidateId: CANDIDATE };
const topic = (request: unknown) => ({ kind: "topics", request });

test.each<[unknown, string]>([
  [null, COMMS],
  [["status"], COMMS],
  ["status", COMMS],
  [{ kind: "status", id: "c" }, COMMS],
  [{ kind: "constructor" }, COMMS],
  [{ kind: "conversations", cursor: "" }, COMMS],
  [{ ...page, limit: 0 }, COMMS],
  [{ ...page, limit: 101 }, COMMS],
  [{ ...page, limit: 1.5 }, COMMS],
  [{ kind: "person", id: "ж".repeat(241) }, COMMS],
  [{ kind: "person", id: "--help" }, COMMS],
  [{ kind: "memoShow", id: "memo:--help" }, COMMS],
  [{ ...feeds, days: 367 }, COMMS],
  [{ ...feeds, tz: "x".repeat(257) }, COMMS],
  [{ ...review, decision: "accept" }, COMMS],
  [{ ...review, decision: "reject", cloudPointId: "p" }, COMMS],
  [{ kind: "personCandidateAccept", id: "c" }, COMMS],
  [{ kind: "personCandidateAccept", id: "c", name: "Ada", personId: "person:ada" }, COMMS],
  [{ kind: "search", query: "   " }, COMMS],
  [{ kind: "inspectGmail", id: "c", name: "../a.pdf" }, COMMS],
  [{ kind: "inspectGmail", id: "c", name: "a\t.pdf" }, COMMS],
  [{ kind: "inspectGmail", id: "c", name: "--out=a.pdf" }, COMMS],
  [{ kind: "groupCreate", name: "Spring", topicType: "party" }, COMMS],
  [{ kind: "memoryPush", id: "c", confirm: true, messageIds: Array(21).fill(DIGEST) }, COMMS],
  [{ kind: "memoryPush", id: "c", confirm: true, messageIds: [DIGEST.toUpperCase()] }, COMMS],
  [{ kind: "topicReader", read: { kind: "topicReader", read: page } }, "Invalid topic reader"],
  [{ kind: "topicReader", read: { ...page, limit: 0 } }, COMMS],
  [{ ...topic({ op: "list" }), more: 1 }, COMMS],
  [topic({ op: "toString" }), "Invalid topic request"],
  [topic({ op: "list", request_id: "r" }), "Invalid topic request"],
  [topic({ op: "show", topic_id: "x".repeat(300_000) }), "Invalid topic request"],
  [topic({ op: "create", title: "Spring" }), "Request ID required"],
  [topic({ op: "show", topic_id: "a b" }), "Invalid topic identifier"],
  [topic({ op: "list", scope: "others" }), "Invalid scope"],
  [topic({ op: "show", topic_id: "t", mode: "live" }), "Invalid historical mode"],
  [topic({ op: "show", topic_id: "t", cutoff: "yesterday" }), "Invalid cutoff"],
])("the index is not asked %j", (value, message) => {
  expect(() => validateCommsRequest(value)).toThrow(message);
});

const draft = {
  kind: "privateDraftSave",
  mailboxId: "m",
  threadId: "t",
  parentMessageId: "p",
  to: ["ada@example.test"],
  cc: [],
  subject: "",
  bodyText: "Yes",
};

test.each<[Record<string, unknown>, string]>([
  [{ kind: "aiConsentGrant" }, "Invalid AI consent request"],
  [{ kind: "aiConsentStatus", confirm: true }, "Invalid AI consent request"],
  [{ kind: "memoryPush", id: "c", messageIds: [DIGEST] }, "Invalid owner-private memory request"],
  [{ kind: "clientConversationSync", all: true }, "Invalid client conversation request"],
  [{ kind: "clientConversationTypo" }, "Invalid client conversation request"],
  [{ kind: "privateMailboxes", id: "m" }, "Invalid private mail request"],
  [{ kind: "privateDraftFind", mailboxId: "m/1", more: 1 }, "Invalid mailbox ID"],
  [{ kind: "privateDraftFind", mailboxId: "m", parentMessageId: "p?" }, "Invalid draft lookup"],
  [{ ...draft, to: [] }, "Invalid private draft"],
  [{ ...draft, draftId: "d" }, "Invalid private draft"],
  [{ ...draft, expectedRevision: DIGEST }, "Invalid private draft"],
  [{ kind: "cloudSourceSetup", source: "fax", more: 1 }, "Invalid setup request"],
  [{ kind: "cloudSourceSetup", source: "fax" }, "Invalid setup source"],
  [{ kind: "cloudLinkConfirm", id: "ada", cloudPersonId: "?" }, "Invalid local person ID"],
  [{ kind: "cloudLinkConfirm", id: "person:ada", cloudPersonId: "?" }, "Invalid cloud person ID"],
  [{ kind: "cloudPeople", q: 5 }, "Invalid query"],
  [{ kind: "cloudPersonCreate", name: " " }, "Invalid name"],
  [{ kind: "cloudPointAdd", id: "a/b", point: {} }, "Invalid person ID"],
  [{ kind: "cloudPointAdd", id: "p", point: { kind: "fax", value: "1" } }, "Invalid contact point"],
  [{ kind: "cloudPointPatch", id: "p", pointId: "q", labels: [" "] }, "Invalid contact point change"],
  [{ kind: "cloudDetailAdd", id: "p", detail: { kind: "note" } }, "Invalid detail"],
  [{ kind: "cloudDetailPatch", id: "p", detailId: "d", displayValue: "" }, "Invalid detail change"],
  [{ kind: "cloudTypo" }, "Invalid person ID"],
  [{ kind: "cloudTypo", id: "p" }, "Unsupported private People operation"],
  [{ kind: "pickDocument", path: "/etc/passwd" }, COMMS],
])("the host does not answer %j", (value, message) => {
  expect(() => accountRequest(value)).toThrow(message);
});

test("a request that keeps the rules passes as it came", () => {
  const accepted = [
    { kind: "conversations" },
    { ...page, cursor: "", limit: 100 },
    { kind: "person", id: "𝒳".repeat(240) },
    { ...feeds, days: 366, limit: 200 },
    { kind: "itemState", id: "c", state: "defer", until: "2026-13-01" },
    { kind: "memoryPush", id: "c", confirm: true, messageIds: [DIGEST] },
  ];
  for (const value of accepted) expect(validateCommsRequest(value)).toBe(value);
  const audio = topic({ op: "audio", request_id: "r", mime: "audio/webm", data: "x".repeat(1_000_000) });
  expect(validateCommsRequest(audio)).toEqual(audio);

  const account = [
    draft,
    { ...draft, draftId: "d", expectedRevision: DIGEST },
    { kind: "cloudPerson", id: "p", more: 1 },
  ];
  for (const value of account) expect(accountRequest(value)).toBe(value);
  expect(accountRequest({ kind: "status" })).toBeUndefined();
});

test.each([
  [page, "conversation|c|--limit|50|--json"],
  [{ ...page, limit: 8, cursor: "x" }, "conversation|c|--limit|8|--cursor|x|--json"],
  [{ kind: "memoShow", id: "memo:1" }, "memos|show|1|--json"],
  [{ kind: "memoShow", id: "1" }, "memos|show|1|--json"],
  [{ kind: "search", query: " --all " }, "indexed-search| --all |--limit|100|--json"],
  [{ kind: "actionCreate", id: "c", title: " -5% " }, "action-create|c|-5%|--json"],
  [{ ...feeds, end: "" }, "person-feeds|person:ada|--days|90|--json|--limit|50"],
  [
    { ...feeds, kind: "personActivity", limit: 5, cursor: "x", channel: "email", feed: "f" },
    "person-activity|person:ada|--days|90|--json|--source|email|--feed|f",
  ],
  [
    { ...feeds, kind: "personEvents", end: "e", tz: "z", channel: "c", feed: "f", day: "d", cursor: "x" },
    "person-events|person:ada|--days|90|--json|--limit|50|--end|e|--tz|z|--source|c|--feed|f|--day|d|--cursor|x",
  ],
  [{ kind: "personContactCandidates", id: "p" }, "person-contact-candidates|p|--limit|25|--json"],
  [
    { ...review, decision: "accept", cloudPointId: "q" },
    `person-contact-review|accept|person:ada|${CANDIDATE}|--cloud-point-id|q|--json`,
  ],
  [{ kind: "personCandidateAccept", id: "c", name: " Ada " }, "person-candidate|accept|c|Ada|--json"],
  [
    { kind: "personCandidateAccept", id: "c", personId: "p" },
    "person-candidate|accept|c|--person-id|p|--json",
  ],
])("the tool is given %j as its words", (value, words) => {
  expect(commsArgs(validateCommsRequest(value)).join("|")).toBe(words);
});
