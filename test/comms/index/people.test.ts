/*
 * Checks how people are recognised across messages, contacts and calls, and what is then gathered
 * about a person or topic. The first tests compare phone numbers and addresses without a database,
 * because the index keeps just the last ten digits of a phone while contacts write it in many
 * ways. The later ones fill an index through openIndex and read candidates, groups, contexts and
 * calls from it.
 */
import { readCallShow } from "@main/comms/index/calls";
import { readContext } from "@main/comms/index/context";
import { readPeopleCandidates } from "@main/comms/index/people-candidates";
import { readPerson } from "@main/comms/index/person";
import { identityKey } from "@main/comms/index/sender-contact";
import { identityPoints } from "@renderer/comms/people/identity-point";
import { contactPointKey, hasVerifiedContactOverlap } from "@shared/comms/contact-points";
import { expect, it } from "vitest";
import type { Row } from "../../stand-ins/comms/index/schema";
import { daysAgo, idOf, message, openIndex, suggestion } from "./index-fixture";

const group = (id: string, kind: string, name: string | null, aliases: string[] = []): Row => ({
  id,
  kind,
  name,
  aliases,
});

// Ten digits are taken as a North American number and get a leading 1, so 5550100200 becomes
// 15550100200. Sixteen digits give no key, nor does a kind that isn't compared. An email address
// is trimmed and put in small letters.
it.for([
  [{ kind: "phone", value: "(555) 010-0200" }, "phone:15550100200"],
  [{ kind: "phone", value: "1234567890123456" }, null],
  [{ kind: "email", value: " Ada@Example.test " }, "email:ada@example.test"],
  [{ kind: "impp", value: "ada" }, null],
] as const)("compares %o as %s", ([point, compared]) => expect(contactPointKey(point)).toBe(compared));

// The verification has to be on the first list, the known identities; the contact's points need
// none. Null entries and points without a value are passed over, and a single object in place of a
// list gives false instead of throwing.
it("takes two people for one only by an address that was verified", () => {
  const cloud = [{ kind: "email", value: "ADA@example.test" }, null, { kind: "fax" }];
  const local = { kind: "email", value: "ada@example.test" };
  expect(hasVerifiedContactOverlap([{ ...local, verified_at: daysAgo(1) }], cloud)).toBe(true);
  expect(hasVerifiedContactOverlap([local, { kind: "fax", verified_at: daysAgo(1) }], cloud)).toBe(false);
  expect(hasVerifiedContactOverlap(local, cloud)).toBe(false);
});

// A handle with a plus sign and the same last ten digits supplies the whole number. Those that
// begin with +1 stay at ten digits, and "07700 900123" names no country, so there the value is
// kept as it is.
it.each([
  // What the index keeps of a phone, what the person's messages have, and what a contact gets.
  ["7700900123", ["Ada", "+44 7700 900123"], "+447700900123"],
  ["4712345678", ["+47 12 34 56 78"], "+4712345678"],
  ["5550100200", ["+1 (555) 010-0200"], "5550100200"],
  ["7700900123", ["07700 900123"], "7700900123"],
])("gives a contact the whole number that ends in %s", (value, handles, saved) => {
  const identity = { kind: "phone", value, verified_at: daysAgo(1) };
  const [point] = identityPoints({ identities: [identity], handles });
  expect(point).toEqual({ ...identity, value: saved });
  // The number saved to a contact must still match the identity it came from, or the person would
  // no longer be recognised by it.
  expect(hasVerifiedContactOverlap([identity], [point])).toBe(true);
});

// The zero in brackets is treated by country and kind of number: it goes for +33 and for the
// Italian number beginning 335, but stays for the Italian one beginning 06.
it.each([
  // What a contact has, and whose it is.
  ["06 12 34 56 78", "+33612345678"],
  ["0033 6 12 34 56 78", "+33612345678"],
  ["+33 (0)6 12 34 56 78", "+33612345678"],
  ["+39 (0)6 6981 2345", "+390669812345"],
  ["+39 (0)335 123 4567", "+393351234567"],
  ["079 123 45 67", "+41791234567"],
  ["612 345 678", "+34612345678"],
  ["12 34 56 78", "+4712345678"],
  ["070-123 45 67", "+46701234567"],
  ["0151 23456789", "+4915123456789"],
])("knows %s as written at home", (value, number) => {
  const contact = [{ kind: "phone", value }];
  const isOf = (digits: string) =>
    hasVerifiedContactOverlap([{ kind: "phone", value: digits, verified_at: daysAgo(1) }], contact);
  // The last ten digits can begin inside the country code: +33612345678 is kept as 3612345678. "06
  // 12 34 56 78" has to match that although it holds no country code.
  expect(isOf(number.slice(-10))).toBe(true);
  // Changes the eighth digit from the end and leaves the last seven alone, so 3612345678 becomes
  // 3622345678. A comparison of short endings would wrongly take the two for one.
  const other = number.replace(/.(?=.{7}$)/, (digit) => String((Number(digit) + 1) % 10));
  expect(isOf(other.slice(-10))).toBe(false);
});

// The known digits are what remains of a number such as +33612345678. "234 5678" is merely their
// ending, and the other two share 612345678 but name country 34 or 41, so their last ten digits
// begin with 4 or 1.
it("takes nobody for another by the end of a short number, or in another country", () => {
  const known = [{ kind: "phone", value: "3612345678", verified_at: daysAgo(1) }];
  const points = ["234 5678", "+34 612 345 678", "0041 612345678"].map((value) => ({ kind: "phone", value }));
  expect(hasVerifiedContactOverlap(known, points)).toBe(false);
});

it("matches somebody who is known by WhatsApp alone by the number there", () => {
  const identity = (kind: string, value: string) => ({ kind, value, verified_at: daysAgo(1) });
  const whatsApp = identity("whatsapp", "447700900123@s.whatsapp.net");
  const points = [identity("phone", "+447700900123")];
  expect(identityPoints({ identities: [whatsApp, identity("phone", "7700900123")], handles: [] })).toEqual(
    points,
  );
  expect(hasVerifiedContactOverlap([whatsApp], points)).toBe(true);
  // Addresses at g.us and lid give no phone number, though digits stand before the at sign.
  const others = [identity("whatsapp", "1203630250001@g.us"), identity("whatsapp", "98765432101234@lid")];
  expect(identityPoints({ identities: others, handles: [] })).toEqual([]);
});

// An email sender is known by the address within the angle brackets, and a WhatsApp one by the
// chat ID without its prefix, unless the chat is a group. A phone number is cut to its last ten
// digits; nine are too few.
it.for([
  ["email", "", "Ada <Ada@Example.test>", { kind: "email", value: "ada@example.test" }],
  ["whatsapp", "whatsapp:1@s.example", "Ada", { kind: "whatsapp", value: "1@s.example" }],
  ["whatsapp", "whatsapp:1@g.us", "Ada", null],
  ["sms", "", "+1 (555) 010-0200", { kind: "phone", value: "5550100200" }],
  ["sms", "", "555010020", null],
] as const)("knows who wrote on %s in %s as %s", ([channel, chat_id, sender, contact]) =>
  expect(identityKey({ channel, chat_id, sender })).toEqual(contact),
);

it("proposes each unknown sender once", () => {
  const from = (name: string, sender: string, changes: Row = {}) => message(name, { sender, ...changes });
  const db = openIndex({
    messages: [
      from("1", '"Eve Dunn" <eve@example.test>', { at: daysAgo(2) }),
      from("2", "eve@example.test", { channel: "imessage", chat_name: "Evie", at: daysAgo(1) }),
      from("3", "known@example.test"),
      from("4", "with space@example.test"),
      from("5", `${"x".repeat(320)}@example.test`),
      from("6", "123@g.us", { channel: "whatsapp" }),
      from("7", "me@example.test", { from_me: 1 }),
    ],
    identities: [{ kind: "email", value: "known@example.test", person_id: "p" }],
  });
  const { items, total } = readPeopleCandidates(db);
  expect(total).toBe(1);
  expect(items).toMatchObject([
    { display_name: "Evie", channels: ["email", "imessage"], message_count: 2, sample_message_id: idOf("2") },
  ]);
  // The candidate's ID is the same in another index with fewer messages from that address, so an
  // earlier rejection still holds there.
  const rejected = openIndex({
    messages: [from("1", "eve@example.test")],
    person_candidate_reviews: [{ id: items[0]?.id ?? "", state: "rejected" }],
  });
  expect(readPeopleCandidates(rejected)).toMatchObject({ items: [], total: 0 });
});

// Capitals don't count in names and aliases, so "Boss" and "boss" belong to two people and neither
// is chosen. A person is looked up among people only, which is why "kitchen" is unknown there but
// is found as a context.
it("finds a group by id, name or alias, if only one has it", () => {
  const db = openIndex({
    groups: [
      group("p1", "person", "Ada", ["Boss"]),
      group("p2", "person", null, ["boss", "Bea"]),
      group("t1", "project", "Kitchen"),
    ],
  });
  expect(readPerson(db, "ADA").person.id).toBe("p1");
  expect(readPerson(db, "bea").person.id).toBe("p2");
  expect(() => readPerson(db, "boss")).toThrow("ambiguous_group");
  expect(() => readPerson(db, "kitchen")).toThrow("unknown_group");
  expect(readContext(db, "kitchen").subject).toMatchObject({ id: "t1", topic_type: "project" });
});

// Message m is linked to the person and the trip, which counts as confirmed, while the circle is
// merely suggested for it. Being both linked and suggested for p, m is still counted once. The
// rejected suggestion adds no message.
it("counts how often a person meets each topic", () => {
  const db = openIndex({
    groups: [group("p", "person", "Ada"), group("t", "situation", "Trip"), group("c", "circle", "Friends")],
    messages: [message("m"), message("other", { sender: "Bo <bo@example.test>" }), message("rejected")],
    suggestions: [suggestion("m", { groups: ["c", "p"] }), suggestion("rejected", { groups: ["p"] })],
    links: ["p", "t"].map((group_id) => ({ message_id: idOf("m"), group_id })),
    rejections: [{ message_id: idOf("rejected"), group_id: "p" }],
  });
  expect(readPerson(db, "p")).toMatchObject({
    situations: [{ id: "t", confirmed: 1, suggested: 0 }],
    circles: [{ id: "c", confirmed: 0, suggested: 1 }],
    counts: { messages: 1 },
  });
});

it("tells what a topic leaves to decide and to do", () => {
  // The first excerpt holds a text direction override and a bell character, which have to go, and
  // a line break, which has to stay. The second entry cites a message that isn't in the index.
  const cited = (name: string) => [
    { message_id: idOf(name), excerpt: "a\u202eb\u0007\nc" },
    { message_id: "gone" },
  ];
  const db = openIndex({
    groups: [group("t", "situation", "Trip")],
    messages: ["decide", "done", "plain", "promise"].map((name) => message(name)),
    suggestions: [
      suggestion("decide", { action: "decide", attention: "review", evidence: cited("done") }),
      suggestion("done", {
        action: "decide",
        fact: { kind: "decision", message_id: idOf("done"), excerpt: "Rome" },
      }),
      suggestion("promise", { groups: ["t"], fact: { kind: "commitment", message_id: idOf("promise") } }),
    ],
    links: ["decide", "done", "plain"].map((name) => ({ message_id: idOf(name), group_id: "t" })),
    work_state: [{ message_id: idOf("done"), state: "completed" }],
  });
  const context = readContext(db, "trip");
  // "done" also asks for a decision, but its work state is completed, so it isn't pending any
  // more. Its fact is still listed among the decisions taken.
  expect(context.pending_decisions).toMatchObject([{ message_id: idOf("decide"), state: "review" }]);
  expect(context.unresolved_commitments).toMatchObject([{ action: "explicit_commitment" }]);
  expect(context.decisions).toMatchObject([{ excerpt: "Rome", association: "confirmed" }]);
  expect(context.uncertainty).toMatchObject({ suggested_links: 1, missing_evidence: 3 });
  expect(context.evidence).toContainEqual(
    expect.objectContaining({ evidence_origin: "ziv_excerpt", excerpt: "ab\nc" }),
  );
  // "plain" has no suggestion to quote from, so its own text serves as evidence.
  expect(context.evidence).toContainEqual(
    expect.objectContaining({ evidence_origin: "source_excerpt", excerpt: "plain" }),
  );
  expect(context.evidence).toHaveLength(3);
});

// The call's handle and the messages' sender are written differently, but share their last ten
// digits. A call with two participants gets no related conversations. The WhatsApp call finds its
// chat by the chat ID, whatever the capitals, even though the one message there is the owner's.
it("finds the conversations with whoever was called, but only twenty", () => {
  const call = (id: string, changes: Row = {}): Row => ({
    id: `call:apple:${id}`,
    source: "apple",
    participants: ["+1 555 010 0200"],
    remote_handle: "+1 555 010 0200",
    remote_kind: "phone",
    ...changes,
  });
  const sms = { channel: "sms", sender: "555-010-0200" };
  const db = openIndex({
    messages: [
      ...Array.from({ length: 21 }, (_, n) => message(`${n}`, { ...sms, chat_id: `chat ${n}` })),
      message("mine", { channel: "whatsapp", chat_id: "whatsapp:7@s.example", from_me: 1 }),
    ],
    call_events: [
      call("one"),
      call("two", { participants: ["+1 555 010 0200", "b"] }),
      call("three", { source: "whatsapp", participants: ["7@s.example"], remote_handle: "7@S.example" }),
    ],
  });
  const related = (id: string) => readCallShow(db, id).item.related_conversations;
  // 21 conversations match, and the list stops at twenty. Calls can be asked for with or without
  // the prefix of their ID.
  expect(related("one")).toHaveLength(20);
  expect(related("two")).toEqual([]);
  expect(related("call:apple:three")).toMatchObject([{ chat_id: "whatsapp:7@s.example" }]);
  expect(() => related("four")).toThrow("No indexed call matches that exact ID.");
});
