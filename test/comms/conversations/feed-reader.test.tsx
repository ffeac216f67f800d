// @vitest-environment happy-dom

import type { FeedPlace } from "@renderer/comms/conversations/feed";
import { CommsFeedReader } from "@renderer/comms/conversations/feed-reader";
import type { CommsRequest } from "@shared/comms/comms-request";
import { i18n } from "@shared/i18n/translate";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

// The language is shared by the whole module, so it goes back to English for the next test.
// Unmounting comes first, so that no reader is left to render again on the change.
afterEach(async () => {
  cleanup();
  await i18n.changeLanguage("en");
});

const FEED = { id: "c", channel: "sms", account: "", name: "" };
/**
 * The text doubles as the id, so messages with different texts are different messages.
 */
const said = (text: string, at: string) => ({ id: text, text, at });
/**
 * A next_cursor of null says that no older messages are left.
 */
const page = (next_cursor: string | null, ...items: object[]) => ({
  schema_version: 2 as const,
  operation: "indexed_conversation",
  conversation: { items },
  next_cursor,
});

// The rows give the order of trust: the feed's message_count, its total_items, then the total in
// the reply. Where none is a number, the loaded messages are counted, and "1+" says that there are
// older ones.
test.each([
  ["of a person's feeds", { message_count: 5000, total_items: 8 }, {}, "5000"],
  ["of the list", { total_items: 5000 }, { total_items: 8 }, "5000"],
  ["opened from elsewhere", {}, { total_items: 5000 }, "5000"],
  ["whose number nobody tells", {}, { total_items: "many" }, "1+"],
])("a conversation %s is headed by the number of all its messages", async (_which, feed, told, count) => {
  const newest = page("older", said("a", "2026-12-24T12:00:00Z"));
  const reply = { ...newest, conversation: { ...newest.conversation, ...told } };
  await act(async () =>
    renderWithTexts(
      <CommsFeedReader feed={{ ...FEED, ...feed }} request={async () => reply} onBack={() => {}} />,
    ),
  );
  // The empty account leaves two spaces in a row. The default normalizer would fold them into one
  // and the text would not match.
  screen.getByText(`sms ·  · ${count}`, { normalizer: (text) => text });
});

/**
 * Messages b and c fall on the same day but on different pages. The time of a is no date at all.
 */
const PAGES = {
  newest: page("older", said("c", "2026-12-24T12:00:00Z"), said("d", "2026-12-25T12:00:00Z")),
  older: page(null, said("a", "long ago, perhaps"), said("b", "2026-12-24T11:00:00Z")),
};

test.for([
  ["en", ["long ago", "Dec 24", "Dec 25"]],
  ["zh-CN", ["long ago", "2026年12月24日", "2026年12月25日"]],
] as const)("in %s, older messages join the days of a chat", async ([language, days]) => {
  await i18n.changeLanguage(language);
  const request = async (input: CommsRequest) =>
    PAGES["cursor" in input && input.cursor ? "older" : "newest"];
  const { container } = await act(async () =>
    renderWithTexts(<CommsFeedReader feed={FEED} request={request} onBack={() => {}} />),
  );
  // The label is looked up by its key because it changes with the language.
  await act(async () => screen.getByRole("button", { name: i18n.t("commsPerson.olderMessages") }).click());
  // Four messages give three headings: December 24 appears once although its messages came in two
  // pages, and the unreadable time still yields a heading of its own.
  expect([...container.querySelectorAll("li > p")].map(({ textContent }) => textContent)).toEqual(days);
});

test("a message that comes while another one is read, or answered, is there and leaves that open", async () => {
  const mail = (id: string) => ({ id, text: id, sender: id, at: "2026-12-24T12:00:00Z" });
  // Reassigned below, so that the same request later finds a newer page.
  let newest = page("older", mail("b"), mail("c"));
  const request = async (input: CommsRequest) => {
    // Opening a mail fails here, which leaves the reader with the text from the index.
    if (input.kind === "emailMessage") throw new Error("Only the index has it.");
    return "cursor" in input && input.cursor ? page(null, mail("a")) : newest;
  };
  const reader = (latest_at: string) => (
    <CommsFeedReader feed={{ ...FEED, channel: "email", latest_at }} request={request} onBack={() => {}} />
  );
  const { container, rerender } = await act(async () => renderWithTexts(reader("1")));
  await act(async () => screen.getByRole("button", { name: "Load older messages" }).click());
  // The new page overlaps the old one in c and no longer holds b. The reader has to merge it:
  // replacing would lose a and b, appending would show c twice.
  newest = page("b", mail("c"), mail("d"));
  // The changed latest_at tells the mounted reader that something new has come.
  await act(async () => rerender(reader("2")));
  const senders = [...container.querySelectorAll("li button[aria-expanded]")];
  expect(senders.map(({ textContent }) => textContent)).toEqual(["a", "b", "c", "d"]);
  // c was the newest when the reader opened, and it stays open although d is newer now.
  expect(screen.getByRole("button", { expanded: true }).textContent).toBe("c");
});

test("a conversation that is opened from a message opens there, however many have come since", async () => {
  const mail = (id: string) => ({ id, text: id, sender: id, at: "2026-12-24T12:00:00Z" });
  // Ada's mail is not on the newest page, so the reader has to follow the cursor to open there.
  const request = async (input: CommsRequest) => {
    if (input.kind === "emailMessage") throw new Error("Only the index has it.");
    return "cursor" in input && input.cursor
      ? page("a", mail("ada"), mail("ben"))
      : page("ada", mail("carla"), mail("dora"));
  };
  const openAt = async (opensAt?: FeedPlace["opensAt"]) => {
    const feed = { ...FEED, channel: "email", opensAt };
    await act(async () =>
      renderWithTexts(<CommsFeedReader feed={feed} request={request} onBack={() => {}} />),
    );
    const opened = screen.getByRole("button", { expanded: true }).textContent;
    // Unmounting lets the next call start with a reader that has nothing loaded.
    cleanup();
    return opened;
  };
  expect(await openAt(({ id }) => id === "ada")).toBe("ada");
  // Without a place to open at, the newest mail is opened.
  expect(await openAt()).toBe("dora");
});

test("a mailbox that was connected in the browser is there when the user comes back", async () => {
  // Changed in place further down, as if the user had connected it in another window.
  const mailbox = { id: "m1", address: "owner@example.test", connected: false };
  const envelope = { schema_version: 2 as const, operation: "" };
  const request = async ({ kind }: CommsRequest) => {
    if (kind === "conversationPage") return page(null, { ...said("a", "2026-12-24T12:00:00Z"), id: "a" });
    if (kind === "emailMessage")
      return { ...envelope, account_address: mailbox.address, from: "ada@example.test", thread_id: "t" };
    // The copy fixes the state at the time of the request, so the later change can't reach into a
    // reply already given.
    const data = kind === "privateMailboxes" ? { mailboxes: [{ ...mailbox }] } : {};
    return { ...envelope, ownerAccountId: "owner", data };
  };
  vi.stubGlobal("oruDesktop", {
    hosted: { catalog: async () => ({ ok: true, value: [] }), onChanged: () => () => {} },
  });
  await act(async () =>
    renderWithTexts(
      <CommsFeedReader feed={{ ...FEED, channel: "email" }} request={request} onBack={() => {}} />,
    ),
  );
  screen.getByText("Private Gmail mailbox unavailable");
  mailbox.connected = true;
  // Nothing announces the new connection. Coming back to the window is what makes the reader ask
  // for the mailboxes again.
  await act(async () => window.dispatchEvent(new Event("focus")));
  expect(screen.queryByText("Private Gmail mailbox unavailable")).toBeNull();
});
