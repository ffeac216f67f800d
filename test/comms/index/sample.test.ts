/*
 * Sends requests through createCommsIndex to the sample index that startComms provides, and
 * compares whole replies. Unlike the tests of single readers, these show that the request kinds
 * agree on one set of data. The expected counts and IDs come from that sample, so a change to it
 * can alter several tests at once.
 */
import { createCommsIndex } from "@main/comms/index/comms-index";
import type { PortedRequest } from "@main/comms/index/ported-kinds";
import { CONVERSATIONS, messageId, startComms } from "@test/support/comms";
import { beforeEach, expect, it, onTestFinished } from "vitest";

/** Replies are read as the page reads them. */
// biome-ignore lint/suspicious/noExplicitAny: their fields are what is tested
let ask: (input: PortedRequest) => Promise<any>;

// The index is opened and ask is set anew before each test, and the index is closed when that test
// finishes, also if it fails.
beforeEach(() => {
  const { indexPath } = startComms();
  const { request, close } = createCommsIndex(indexPath);
  onTestFinished(close);
  ask = request;
});

const ids = (items: { id: string }[]) => items.map(({ id }) => id);
const messages = (...names: string[]) => names.map(messageId);
/**
 * Repeats one digit 32 times, so action(2) is "action:" followed by 32 twos.
 */
const action = (n: number) => `action:${String(n).repeat(32)}`;

// A lane can mix the owner's actions, recordings and messages, so the IDs are compared in their
// exact order. The checks below rely on it: the first item to do is action(2), which is
// unavailable, and the first suggestion is memo:r1.
it("sorts what may need the owner into lanes", async () => {
  const { lanes, processing } = await ask({ kind: "attention" });
  const shown = Object.entries<{ items: { id: string }[] }>(lanes).map(([lane, { items }]) => [
    lane,
    ids(items),
  ]);
  expect(shown).toEqual([
    ["to_do", [action(2), action(1), ...messages("m4")]],
    ["suggestions", ["memo:r1", ...messages("m1", "m2", "m11")]],
    ["later", ["memo:r2", ...messages("m5")]],
    ["done", messages("m6")],
  ]);
  expect(lanes.to_do.items).toMatchObject([
    { unavailable: true },
    { conversation_id: CONVERSATIONS.mail, origin: "owner" },
    {
      action_type: "Decide · Lisbon in spring",
      proposed_action: "Decide · Lisbon in spring · Lisbon in spring",
    },
  ]);
  expect(lanes.suggestions.items[0].proposed_action).toBe("Reply · After the call with Ada");
  expect(processing).toEqual({
    unclassified: 50,
    usage: { hour_calls: 5, hour_limit: 25, day_calls: 17, day_limit: 100 },
    topic_reviews: 3,
  });
});

// The message counts add up to 59, from 9, 2 and 48, and 50 of these are unclassified, the same
// number that the attention request reports.
it("tells how much is indexed, and how each source is doing", async () => {
  const { index } = await ask({ kind: "status" });
  expect(index).toMatchObject({
    messages: { email: 9, imessage: 2, whatsapp: 48 },
    unclassified: 50,
    pending_reviews: 10,
    legacy_proposals: 1,
    groups: 5,
  });
  // The checkpoint stores more than a page needs, and its baseline IDs must not be in the reply.
  expect(index.checkpoints["voice_memos:local"]).not.toHaveProperty("baseline_ids");
  const { items, summary } = await ask({ kind: "connections" });
  const states = items.map(({ id, access, freshness, coverage }: Record<string, string>) =>
    [id, access, freshness, coverage].join(" "),
  );
  expect(states).toEqual([
    "gmail:personal reconnect_required stale failed",
    "gmail:work connected fresh complete",
    "gmail:family not_connected never unknown",
    "messages:local connected stale complete",
    "whatsapp:wacli connected fresh partial",
    "calls:apple connected fresh complete",
    "calls:whatsapp error fresh failed",
    "voice_memos:local connected fresh complete",
    "ziv error unverified unknown",
  ]);
  // Nine connections are listed but eight are counted: gmail:personal needs reconnecting, which
  // falls under none of the three sums.
  expect(summary).toEqual({ connected: 5, not_connected: 1, error: 2 });
});

// The list gives at most five messages of a conversation next to its total, so 48 and 9 both show
// 5, while Ben's 2 show in full.
it("lists conversations, and opens one without what was deleted at its source", async () => {
  const { items, next_cursor } = await ask({ kind: "conversations" });
  const sizes = items.map(({ id, total_items, items }: Record<string, never[]>) => [
    id,
    total_items,
    items?.length,
  ]);
  expect(sizes).toEqual([
    [CONVERSATIONS.family, 48, 5],
    [CONVERSATIONS.mail, 9, 5],
    [CONVERSATIONS.ben, 2, 2],
  ]);
  expect(next_cursor).toBeNull();
  const { conversation } = await ask({ kind: "conversationPage", id: CONVERSATIONS.mail });
  // The list counts nine messages here, but the opened page leaves out the one that was deleted at
  // its source. It ends with the newest, m1.
  expect(conversation.items).toHaveLength(8);
  expect(conversation.items.at(-1).id).toBe(messageId("m1"));
});

// The candidate's ID is written out because reviews are stored under it. If IDs were derived in
// another way, people who had been rejected would be proposed again.
it("proposes the one sender who is nobody yet", async () => {
  expect(await ask({ kind: "peopleCandidates" })).toMatchObject({
    total: 1,
    items: [
      {
        id: "person-candidate:60ceb07fed51f99466b1e9f9",
        contact_value: "carla@example.test",
        display_name: "Carla Ruiz",
        message_count: 2,
        sample_message_id: messageId("m10"),
      },
    ],
  });
});

// A person can be asked for by name in small letters, and the reply carries the stable ID. The
// trip appears from three sides: as Ben's situation, as a context with its people, and as a card
// in the focus.
it("gathers what belongs to a person, a topic and a card", async () => {
  const ben = await ask({ kind: "person", id: "ben carter" });
  expect(ben).toMatchObject({
    person: { id: "person:ben" },
    identities: [{ kind: "phone", value: "5550100200" }],
    situations: [{ id: "trip:lisbon", confirmed: 1, suggested: 2 }],
    counts: { messages: 2, conversations: 1, recordings: 0, calls: 2 },
  });
  const trip = await ask({ kind: "context", id: "trip:lisbon" });
  expect(ids(trip.people)).toEqual(["person:ada", "person:ben"]);
  expect(trip).toMatchObject({
    pending_decisions: [{ message_id: messageId("m4"), action: "decide", state: "confirmed" }],
    references: [{ kind: "folder", status: "unavailable" }],
    documents: [{ id: "document:itinerary" }],
  });
  const { groups } = await ask({ kind: "focus" });
  // What belongs to no topic is gathered in a group of its own, so that pending messages without
  // one still show up.
  expect(groups).toMatchObject([
    { id: "trip:lisbon", pending_count: 4, confirmed_work_count: 1, people: ["Ada Moreau", "Ben Carter"] },
    { id: "unassigned", name: "Unassigned", pending_count: 1 },
  ]);
});

// Covers the remaining kinds of request, each with one item of the sample. A review can rest on
// current or on legacy evidence, and the reply has to tell which.
it("shows reviews, a call, a recording and a document", async () => {
  const reviews = await ask({ kind: "reviews" });
  expect(reviews.items.map((item: Record<string, unknown>) => [item.id, item.legacy_evidence])).toEqual([
    ["group-link:current", false],
    ["group-link:former", true],
  ]);
  expect(reviews).toMatchObject({
    candidates: [{ name: "Garden party" }],
    recordings: [{ kind: "project" }],
  });
  expect((await ask({ kind: "callShow", id: "1" })).item).toMatchObject({
    people: ["person:ben"],
    related_conversations: [{ name: "Ben Carter" }],
  });
  const memo = await ask({ kind: "memoShow", id: "memo:r1" });
  expect(memo).toMatchObject({
    item: { audio_available: true, title_state: "apple_only" },
    processing: { status: "indexed" },
  });
  expect(await ask({ kind: "showDocument", id: "document:itinerary" })).toMatchObject({ page_count: 1 });
});
