/*
 * Checks what is read from an index about messages: their classification, conversations, pages and
 * search hits. Most tests fill a small database through openIndex and call one reader on it
 * directly. The expected orders depend on the times given to the rows, and on the IDs where times
 * are equal.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { CommsDatabase } from "@main/comms/index/comms-database";
import { readConversationPage } from "@main/comms/index/conversation-page";
import { readConversations } from "@main/comms/index/conversations";
import { readMessageDetail } from "@main/comms/index/message-rows";
import { readPerson } from "@main/comms/index/person";
import { readSearch } from "@main/comms/index/search";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, it } from "vitest";
import { daysAgo, idOf, message, openIndex, suggestion } from "./index-fixture";

/**
 * A conversation's ID is the account, a colon and the chat ID, here "work" and "email:work:t1".
 */
const CHAT = "work:email:work:t1";

it("refuses an index that is missing or isn't whole, and makes none", () => {
  const path = join(tempDir(), "comms.sqlite");
  expect(() => new CommsDatabase(path)).toThrow(`Comms index does not exist: ${path}`);
  expect(existsSync(path)).toBe(false);
  // Opening the path with better-sqlite3 creates the file, so this time it exists but has three
  // tables. The error then has to name the ones it lacks.
  new Sqlite(path)
    .exec("CREATE TABLE messages(id); CREATE TABLE groups(id); CREATE TABLE suggestions(id)")
    .close();
  expect(() => new CommsDatabase(path)).toThrow(
    "Comms index is missing tables: checkpoints, memo_recordings, call_events",
  );
});

// A suggestion counts while its hash equals the message's and its policy is recent enough. Policy
// 5 is current, 4 is still taken but marked as legacy, and 2 is stale, as is a suggestion made for
// another text.
it("takes a classification only for the message as it now is", () => {
  const reply = { attention: "needs_me", action: "review_document" };
  const db = openIndex({
    messages: ["now", "legacy", "older", "changed", "none", "damaged"].map((name) =>
      message(name, { chat_name: null }),
    ),
    suggestions: [
      suggestion("now", reply),
      suggestion("legacy", reply, { policy: "comms-focus/4" }),
      suggestion("older", reply, { policy: "comms-focus/2" }),
      suggestion("changed", reply, { hash: idOf("another text") }),
      suggestion("damaged", "{"),
    ],
  });
  const read = (name: string) => {
    const { suggestion, suggestion_legacy, review_state, proposed_action } = readMessageDetail(
      db,
      idOf(name),
    );
    return [suggestion !== null, suggestion_legacy, review_state, proposed_action];
  };
  // These messages have no chat name, so the action ends in the chat ID instead.
  const action = "Review document · email:work:t1";
  expect(read("now")).toEqual([true, false, "pending", action]);
  expect(read("legacy")).toEqual([true, true, "pending", action]);
  expect(read("older")).toEqual([false, false, "stale", null]);
  expect(read("changed")).toEqual([false, false, "stale", null]);
  expect(read("none")).toEqual([false, false, "unclassified", null]);
  // A result that can't be parsed yields no suggestion and no action, but doesn't throw, and the
  // stored review state stays.
  expect(read("damaged")).toEqual([false, false, "pending", null]);
  expect(() => readMessageDetail(db, "x")).toThrow("Unknown indexed message: x");
});

// Null columns must not break a reader. Without a chat ID the conversation's ID is just the
// account and a colon, and a null text matches no search.
it("reads a message of which little is known", () => {
  const bare = message("m", {
    channel: "whatsapp",
    chat_id: null,
    chat_name: null,
    sender: null,
    text: null,
  });
  const db = openIndex({ messages: [bare], groups: [{ id: "p", kind: "person", name: "Ada", aliases: [] }] });
  expect(readConversations(db).items).toMatchObject([{ id: "work:", total_items: 1 }]);
  expect(readSearch(db, "x").items).toEqual([]);
  expect(readPerson(db, "p").counts.messages).toBe(0);
});

// Of the four suggested groups, the linked one moves to the confirmed groups and the rejected one
// drops out. "unknown" has no row in groups, so it keeps its ID in the list but adds no name; the
// two suggested lists can therefore differ in length. The apostrophe in the chat ID is left out of
// the quoted command.
it("suggests no group that is linked or was rejected", () => {
  const groups = ["linked", "rejected", "unknown", "open"];
  const db = openIndex({
    messages: [message("m", { chat_id: "it's" })],
    suggestions: [suggestion("m", { groups })],
    groups: ["linked", "rejected", "open"].map((id) => ({
      id,
      kind: "project",
      name: `the ${id}`,
      aliases: [],
    })),
    links: [{ message_id: idOf("m"), group_id: "linked" }],
    rejections: [{ message_id: idOf("m"), group_id: "rejected" }],
  });
  expect(readMessageDetail(db, idOf("m"))).toMatchObject({
    groups: ["linked"],
    group_names: ["the linked"],
    suggested_groups: ["unknown", "open"],
    suggested_group_names: ["the open"],
    source_command: "comms history 'its'",
  });
});

it("pages through a conversation, also between messages of one time", () => {
  const at = daysAgo(1);
  const db = openIndex({
    messages: [
      ...["a", "b", "c"].map((name) => message(name, { at })),
      message("deleted", { content_scope: "source_deleted" }),
      message("gone", { content_scope: "source_deleted", chat_id: "gone" }),
    ],
  });
  // With equal times the ID decides, the highest counting as newest. A page holds the newest
  // messages but lists them oldest first, so with a limit of 2 it shows the second and then the
  // first of this array.
  const newestFirst = ["a", "b", "c"].map(idOf).sort().reverse();
  const first = readConversationPage(db, CHAT, { limit: 2 });
  expect(first.conversation.items.map(({ id }) => id)).toEqual([newestFirst[1], newestFirst[0]]);
  expect(first.conversation).toMatchObject({ total_items: 3 });
  // The cursor names the oldest message on the page, by time and ID. The time alone couldn't tell
  // where to go on among three messages of the same moment.
  expect(first.next_cursor).toBe(`${at}|${newestFirst[1]}`);
  const second = readConversationPage(db, CHAT, { limit: 2, cursor: first.next_cursor ?? "" });
  expect(second).toMatchObject({
    conversation: { items: [{ id: newestFirst[2] }] },
    truncated: false,
    next_cursor: null,
  });
  // Going on from the oldest message gives an empty page of a known conversation, not an error. A
  // conversation whose messages were deleted at their source counts as unknown.
  const end = readConversationPage(db, CHAT, { cursor: `${at}|${newestFirst[2]}` });
  expect(end).toMatchObject({ conversation: { id: CHAT, items: [] }, next_cursor: null });

  expect(() => readConversationPage(db, "work:gone")).toThrow(
    "No indexed conversation matches that stable ID.",
  );
  // Refused are a cursor without a time, one with an empty time, an ID one character short or in
  // capitals, and a time padded to 41 characters.
  const id = newestFirst[0] ?? "";
  for (const cursor of [
    id,
    `|${id}`,
    `${at}|${id.slice(1)}`,
    `${at}|${id.toUpperCase()}`,
    `${at.padEnd(41)}|${id}`,
  ])
    expect(() => readConversationPage(db, CHAT, { cursor })).toThrow("Use the cursor returned by");
});

// Chat n is n + 1 days old, so c0 comes first and c100 is the one conversation left for the second
// page.
it("lists a hundred conversations at a time, and five messages of each", () => {
  const chats = Array.from({ length: 101 }, (_, n) =>
    message(`chat ${n}`, { chat_id: `c${n}`, at: daysAgo(n + 1) }),
  );
  // These six are older still, which brings c100 to seven messages while its latest time stays
  // that of "chat 100". The list shows the newest five, newest first, unlike a conversation page.
  const more = Array.from({ length: 6 }, (_, n) =>
    message(`more ${n}`, { chat_id: "c100", at: daysAgo(200 + n) }),
  );
  const db = openIndex({ messages: [...chats, ...more] });
  const first = readConversations(db);
  expect(first.items).toHaveLength(100);
  expect(first.next_cursor).toBe("work:c99");
  const { items, next_cursor } = readConversations(db, { cursor: "work:c99" });
  expect(items).toMatchObject([{ id: "work:c100", total_items: 7, latest_at: chats[100]?.at }]);
  expect(items[0]?.items?.map(({ text }) => text)).toEqual([
    "chat 100",
    "more 0",
    "more 1",
    "more 2",
    "more 3",
  ]);
  expect(next_cursor).toBeNull();
  expect(readConversations(db, { cursor: "work:c100" })).toMatchObject({ items: [], next_cursor: null });
  expect(() => readConversations(db, { cursor: "x" })).toThrow(
    "Refresh the conversation list before paging.",
  );
});

// Percent signs and underscores are plain characters here: as a LIKE wildcard, "a_b" would find
// "a-b". Capitals don't matter, even for "Ä", which SQLite's own LIKE doesn't fold. "TEAM" finds
// messages by their chat name, newest first.
it.for([
  ["ÄRZTE", ["Ärzte am Montag"]],
  ["50%", ["now 50% off"]],
  ["a_b", []],
  ["TEAM", ["now 50% off", "Ärzte am Montag", "a-b"]],
] as const)("finds %s as it was typed", ([query, found]) => {
  const texts = ["now 50% off", "Ärzte am Montag", "a-b"];
  const db = openIndex({ messages: texts.map((text, n) => message(text, { at: daysAgo(n + 1) })) });
  expect(readSearch(db, query).items.map(({ text }) => text)).toEqual(found);
});
