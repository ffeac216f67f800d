/*
 * Checks the helpers that turn mails and conversations into reply headers, source counts, search
 * results and previews. Partial objects go through the reply schemas first, so a case names just
 * the fields it is about. The helpers are then called directly, without a bridge or any rendering,
 * and the results are compared with literal values.
 */
import { conversation as readConversation } from "@renderer/comms/conversations/conversation";
import {
  conversationPreview,
  conversationSources,
  filterConversations,
  recentReviewedContexts,
} from "@renderer/comms/conversations/conversation-model";
import { mailReply } from "@renderer/comms/conversations/message";
import { replyHeader } from "@renderer/comms/conversations/reply-header";
import { expect, test } from "vitest";

const OWNER = "owner@example.test";

// A row holds the mail, the expected header and, in some, further senders that count as the owner.
// Reply-To replaces From, the owner's addresses are dropped whatever their case, and nobody in
// "to" is repeated in "cc". A reply to the owner's own mail goes to its first recipient, with the
// second in copy. Commas and addresses inside a quoted name are no recipients. "RE: Spring" keeps
// its prefix, while "Fwd: Spring" gets "Re: " in front.
test.each([
  [{ from: "Ada <Ada@example.test>" }, { to: ["ada@example.test"], cc: [], subject: "Re: " }],
  [{ subject: "RE: Spring" }, { to: [], cc: [], subject: "RE: Spring" }],
  [{ subject: "Fwd: Spring" }, { to: [], cc: [], subject: "Re: Fwd: Spring" }],
  [
    {
      from: "ada@example.test",
      reply_to: "Desk <desk@example.test>",
      to: `OWNER@example.test, "Ben, B." <ben@example.test>`,
      cc: "desk@example.test; ben@example.test; cy@example.test",
    },
    { to: ["desk@example.test"], cc: ["ben@example.test", "cy@example.test"], subject: "Re: " },
  ],
  [
    { from: OWNER, to: "a@example.test, b@example.test" },
    { to: ["a@example.test"], cc: ["b@example.test"], subject: "Re: " },
  ],
  [
    { from: "Owner <tours@example.test>", to: "a@example.test", cc: "tours@example.test" },
    { to: ["a@example.test"], cc: [], subject: "Re: " },
    ["Owner <tours@example.test>"],
  ],
  [
    { from: "ada@example.test", to: "Tours <Tours@example.test>, ben@example.test" },
    { to: ["ada@example.test"], cc: ["ben@example.test"], subject: "Re: " },
    [OWNER, "Owner <tours@example.test>"],
  ],
  [
    {
      from: `"'sean.o'brien@example.test' via Desk" <sean.o'brien@example.test>`,
      cc: "Jörg <jörg.müller@example.test>, sales&tours@example.test",
    },
    {
      to: ["sean.o'brien@example.test"],
      cc: ["jörg.müller@example.test", "sales&tours@example.test"],
      subject: "Re: ",
    },
  ],
  [
    {
      from: `"ada@old.test, Ada" <ada@example.test>`,
      to: `"owner@old.test" <${OWNER}>, 'ben@old.test' <ben@example.test>; cy@example.test <mobile>`,
    },
    { to: ["ada@example.test"], cc: ["ben@example.test", "cy@example.test"], subject: "Re: " },
  ],
  [
    { from: "Ada <ada@münchen.example>", cc: "'Бен' <ben@фирма.рф>, cy@firma.xn--p1ai" },
    { to: ["ada@münchen.example"], cc: ["ben@фирма.рф", "cy@firma.xn--p1ai"], subject: "Re: " },
  ],
])("a reply to %j", (mail, expected, ownSenders?: string[]) => {
  expect(replyHeader(mailReply.parse({ account_address: OWNER, ...mail }), ownSenders)).toEqual({
    account: OWNER,
    ...expected,
  });
});

// With 200,000 letters and no @, a pattern that tries again from each letter would take time
// growing with the square of the length.
test("an endless run of letters in a header is read at once", () => {
  const started = performance.now();
  replyHeader(mailReply.parse({ from: "a".repeat(200_000) }));
  expect(performance.now() - started).toBeLessThan(1_000);
});

const conversation = (channel: string, account = "", more = {}) =>
  readConversation.parse({ channel, account, ...more });

// The eight conversations make six sources. Gmail and email are one kind, and "Work" and "work"
// one account, shown as first spelled. SMS and iMessage count together as messages, and an empty
// channel becomes "other".
test("conversations are counted by source: mail accounts, messages, WhatsApp, others", () => {
  const sources = conversationSources([
    conversation("whatsapp", "phone"),
    conversation("signal"),
    conversation("sms"),
    conversation("email", "Work"),
    conversation("gmail", "home"),
    conversation("EMAIL", "work"),
    conversation("iMessage"),
    conversation(""),
  ]);
  expect(sources.map(({ key, account, count }) => [key, account, count])).toEqual([
    ["email:home", "home", 1],
    ["email:work", "Work", 2],
    ["messages", "", 2],
    ["whatsapp", "phone", 1],
    ["other", "", 1],
    ["signal", "", 1],
  ]);
});

test("the filter looks at names, accounts, the newest message and reviewed topics", () => {
  // The first item is the newest. Its double space and line break are matched by the single spaces
  // of a query such as "you soon".
  const items = [
    { text: "See  you\nsoon", sender: "Ben", group_names: ["Spring"], suggested_group_names: ["Guess"] },
    { text: "Older words", group_names: [" ", "Spring", "Lisbon"] },
  ];
  const chat = conversation("sms", "mac", { name: "Ben Carter", items });
  const found = (query: string, source = "all") => filterConversations([chat], source, query).length === 1;
  // Listing the queries that went wrong, instead of a plain true or false, lets a failure name
  // them.
  expect(["  ", "CARTER", "mac", "you soon", "lisbon"].filter((query) => !found(query))).toEqual([]);
  expect(["older", "guess", "sms"].filter((query) => found(query))).toEqual([]);
  expect([found("", "messages"), found("", "whatsapp")]).toEqual([true, false]);
  // The blank name and the second "Spring" are left out.
  expect(recentReviewedContexts(chat)).toEqual(["Spring", "Lisbon"]);
});

// 240 characters pass whole. One more brings the cut, and the result is then shorter than the
// limit itself.
test.each([
  [240, 240],
  [241, 238],
])("a newest message of %i characters is previewed in %i", (length, shown) => {
  expect(
    conversationPreview(conversation("sms", "", { items: [{ text: "x".repeat(length) }] })),
  ).toHaveLength(shown);
});
