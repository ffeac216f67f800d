/*
 * Builds small index databases and checks into which lanes `readAttention` sorts their contents. A
 * message's lane follows from its classification, its own row and the owner's decision, if there
 * is one; manual actions are listed with details of the source they refer to. `explicitRequest` is
 * tested by itself, since a message marked for review is suggested only if its text asks for
 * something.
 */
import { readAttention } from "@main/comms/index/attention";
import { explicitRequest } from "@main/comms/index/message-lanes";
import { expect, it } from "vitest";
import type { Row } from "../../stand-ins/comms/index/schema";
import { dayIn, daysAgo, idOf, message, openIndex, suggestion } from "./index-fixture";

const NEEDS_ME = { attention: "needs_me", action: "reply" };
const REVIEW = { attention: "review", action: "follow_up" };

/**
 * Repeats each lane's name as often as its count, so a lone message gives ["done"], and one
 * counted in two lanes would give two names and fail.
 */
function lanesOf(tables: Record<string, Row[]>) {
  const { lanes } = readAttention(openIndex(tables));
  return Object.entries(lanes).flatMap(([lane, { count }]) => Array<string>(count).fill(lane));
}

const decided = (state: string, until_at: string | null = null): Row => ({
  message_id: idOf("m"),
  state,
  until_at,
});

// Each row holds the title, the classification, changes to the message, the owner's decision and
// the expected lanes. A decision outweighs a missing or damaged classification. A deferral is over
// on its day: tomorrow gives "later", today gives "to_do".
it.for<[string, object | string, Row, Row | null, string[]]>([
  ["needs the owner", NEEDS_ME, {}, null, ["suggestions"]],
  ["the owner sent", NEEDS_ME, { from_me: 1 }, null, []],
  ["the owner sent and completed", NEEDS_ME, { from_me: 1 }, decided("completed"), ["done"]],
  ["was deleted", NEEDS_ME, { content_scope: "source_deleted" }, null, []],
  ["asks, 29 days ago", REVIEW, { at: daysAgo(29), text: "could you" }, null, ["suggestions"]],
  ["asked, 31 days ago", REVIEW, { at: daysAgo(31), text: "could you" }, null, []],
  ["asks for nothing", REVIEW, { text: "Fine." }, null, []],
  ["asks for no action", { ...REVIEW, action: "none" }, { text: "ok?" }, null, []],
  ["has a damaged classification", "{", {}, null, []],
  ["was confirmed without one", "{", {}, decided("confirmed"), ["to_do"]],
  ["is deferred to tomorrow", NEEDS_ME, {}, decided("deferred", dayIn(1)), ["later"]],
  ["is deferred to today", NEEDS_ME, {}, decided("deferred", dayIn(0)), ["to_do"]],
  ["was dismissed", NEEDS_ME, {}, decided("dismissed"), []],
])("finds the lane of a message that %s", ([, result, changes, state, lanes]) => {
  const tables = { messages: [message("m", changes)], suggestions: [suggestion("m", result)] };
  expect(lanesOf({ ...tables, work_state: state ? [state] : [] })).toEqual(lanes);
});

// Words must match whole: "requested" counts but "requests" doesn't, and the underscore joins
// "please" to the next word. "What" counts only at the start.
it.for([
  ["Lunch?", true],
  ["The report was requested", true],
  ["He requests it", false],
  ["please_sign", false],
  ["What a day", true],
  ["Whatever", false],
  ["Tell me what", false],
] as const)("tells whether %s asks for something", ([text, isRequest]) =>
  expect(explicitRequest(text)).toBe(isRequest),
);

it("gives the owner's actions the time and place of what they point to", () => {
  const at = daysAgo(3);
  // The reference doubles as the id, so the expectations below can name an action by what it
  // points to.
  const action = (source_ref: string, state = "confirmed"): Row => ({
    id: source_ref,
    source_ref,
    title: "Do it",
    state,
    created_at: daysAgo(1),
  });
  const db = openIndex({
    messages: [message("m", { at }), message("newer", { content_scope: "source_deleted" })],
    call_events: [{ id: "call:apple:1", source: "apple", at }],
    memo_recordings: [{ id: "memo:r", recorded_at: at }],
    manual_actions: [
      action("conversation:work:email:work:t1"),
      action("call:apple:1"),
      action("memo:r"),
      action("memo:gone"),
      action(idOf("m"), "dismissed"),
    ],
  });
  const { items } = readAttention(db).lanes.to_do;
  // Five actions go in and the dismissed one is left out. The one whose recording doesn't exist
  // stays in the list, marked unavailable.
  expect(items).toHaveLength(4);
  expect(items[0]).toMatchObject({ id: "memo:gone", unavailable: true });
  // The conversation's id is its reference without the leading "conversation:". Its time is that
  // of message m, not of the deleted one.
  expect(items.slice(1)).toMatchObject([
    { kind: "conversation", channel: "email", conversation_id: "work:email:work:t1", source_at: at },
    { kind: "call", source_at: at },
    { kind: "recording", source_at: at },
  ]);
});

it("cuts a lane only after a hundred items", () => {
  const names = Array.from({ length: 101 }, (_, n) => `m${n}`);
  const tables = (names: string[]) => ({
    messages: names.map((name) => message(name)),
    suggestions: names.map((name) => suggestion(name, NEEDS_ME)),
  });
  const laneOf = (names: string[]) => readAttention(openIndex(tables(names))).lanes.suggestions;
  // Without the first name exactly 100 remain, which still fit. With all 101, the count gives the
  // full number although only 100 items are returned.
  expect(laneOf(names.slice(1)).truncated).toBe(false);
  expect(laneOf(names)).toMatchObject({ count: 101, truncated: true });
  expect(laneOf(names).items).toHaveLength(100);
});
