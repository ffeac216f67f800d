import { sha256 } from "@main/util/digest";
import { linkProposals, ownerActions, suggestions, topicProposals, workStates } from "./classifications";
import { messageId, sampleMessages } from "./messages";
import { recordingProposals, recordingStates, recordings } from "./recordings";
import { createIndex, type Row } from "./schema";
import { ago, DAY, HOUR, MINUTE } from "./times";

const group = (id: string, kind: string, name: string): Row => ({
  id,
  kind,
  name,
  aliases: [],
  origin: "manual",
  created_at: ago(40 * DAY),
});

const call = (n: number, age: number, changes: Row): Row => ({
  id: `call:apple:${n}`,
  source: "apple",
  at: ago(age),
  participants: ["+15550100200"],
  raw_flags: { answered: true },
  source_present: 1,
  remote_handle: "+15550100200",
  remote_kind: "phone",
  direction: "incoming",
  medium: "audio",
  duration_seconds: 312,
  ...changes,
});

const source = (key: string, age: number, value: object): Row => ({
  key,
  value: { checked_at: ago(age), ...value },
});

const PAGES = [{ page: 1, text: "Lisbon, four nights. The deposit of 200 euros is due on Friday." }];

const SAMPLE_TABLES: Record<string, Row[]> = {
  messages: sampleMessages,
  suggestions,
  work_state: workStates,
  manual_actions: ownerActions,
  group_suggestions: linkProposals,
  group_candidates: topicProposals,
  memo_recordings: recordings,
  memo_work_state: recordingStates,
  memo_group_suggestions: recordingProposals,
  groups: [
    group("person:ada", "person", "Ada Moreau"),
    group("person:ben", "person", "Ben Carter"),
    group("trip:lisbon", "situation", "Lisbon in spring"),
    group("project:kitchen", "project", "New kitchen"),
    group("circle:travellers", "circle", "Travel friends"),
  ],
  group_metadata: [{ group_id: "trip:lisbon", topic_type: "trip" }],
  group_descriptions: [{ group_id: "trip:lisbon", description: "Four nights with Ada and Ben." }],
  circle_groups: [{ group_id: "circle:travellers" }],
  circle_members: ["person:ada", "person:ben"].map((person_id) => ({
    group_id: "circle:travellers",
    person_id,
  })),
  identities: [
    {
      kind: "email",
      value: "ada@example.test",
      person_id: "person:ada",
      origin: "manual",
      verified_at: ago(30 * DAY),
    },
    {
      kind: "phone",
      value: "5550100200",
      person_id: "person:ben",
      origin: "manual",
      verified_at: ago(30 * DAY),
    },
  ],
  links: [{ message_id: messageId("m4"), group_id: "trip:lisbon", origin: "reviewed", at: ago(DAY) }],
  call_events: [call(1, 5 * HOUR, {}), call(2, 3 * DAY, { direction: "outgoing", duration_seconds: 45 })],
  call_links: [{ call_id: "call:apple:1", group_id: "trip:lisbon" }],
  context_refs: [
    { group_id: "trip:lisbon", kind: "folder", reference: "Travel/Lisbon", linked_at: ago(10 * DAY) },
  ],
  documents: [
    {
      id: "document:itinerary",
      source_kind: "gmail",
      source_ref: messageId("m1"),
      name: "itinerary.pdf",
      sha256: sha256("itinerary"),
      page_count: PAGES.length,
      extracted_at: ago(HOUR),
      pages: PAGES,
      highlights: [{ page: 1, excerpt: "The deposit of 200 euros is due on Friday." }],
    },
  ],
  checkpoints: [
    source("gmail:work", 2 * MINUTE, { complete: true, coverage: "Mail of the last twelve months." }),
    source("gmail:personal", 2 * HOUR, { code: "auth_expired", last_successful_at: ago(3 * DAY) }),
    source("messages:local", 2 * HOUR, { complete: true }),
    source("whatsapp:wacli", 2 * MINUTE, {
      complete: false,
      coverage: "Linked-device local index; full phone history is unverified.",
    }),
    source("calls:apple", 2 * MINUTE, { complete: true }),
    source("calls:whatsapp", 2 * MINUTE, { code: "permission_denied" }),
    source("voice_memos:local", 2 * MINUTE, {
      complete: true,
      activated_at: ago(20 * DAY),
      baseline_ids: ["older"],
    }),
    source("ziv:usage", 30 * MINUTE, { last_run: ago(30 * MINUTE) }),
  ],
  ziv_call_budget: [
    { at: ago(30 * MINUTE), calls: 5 },
    { at: ago(5 * HOUR), calls: 12 },
  ],
};

/** Real rows of every kind, with times relative to now. `README.md` tells what they add up to. */
export const writeSampleIndex = (path: string): void => createIndex(path, SAMPLE_TABLES);
