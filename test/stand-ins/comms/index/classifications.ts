import { messageId, sampleMessage } from "./messages";
import type { Row } from "./schema";
import { ago, dayAgo, HOUR } from "./times";

export const POLICY = "comms-focus/5";
const FORMER_POLICY = "comms-focus/4";

const TOMORROW = dayAgo(-1);

/** The classification of a message as the tool's judgment writes it. */
export function classified(message: Row, attention: string, action: string, changes: Row = {}): Row {
  const evidence = [{ message_id: message.id, excerpt: message.text }];
  return {
    message_id: message.id!,
    result: { attention, action, evidence, groups: ["trip:lisbon"], uncertain: false },
    review_state: "pending",
    hash: message.hash!,
    policy: POLICY,
    ...changes,
  };
}

const needsMe = (name: string, action = "reply", changes?: Row) =>
  classified(sampleMessage(name), "needs_me", action, changes);

export const suggestions: Row[] = [
  needsMe("m1"),
  classified(sampleMessage("m2"), "review", "follow_up"),
  classified(sampleMessage("m3"), "review", "follow_up"),
  needsMe("m4", "decide"),
  needsMe("m5", "schedule"),
  needsMe("m6"),
  needsMe("m7"),
  needsMe("m8"),
  needsMe("m9"),
  needsMe("m10", "reply", { hash: "0".repeat(64) }),
  needsMe("m11", "review_document", { policy: FORMER_POLICY }),
];

const decided = (name: string, state: string, until_at: string | null = null): Row => ({
  message_id: messageId(name),
  state,
  until_at,
  updated_at: ago(HOUR),
});

export const workStates: Row[] = [
  decided("m4", "confirmed"),
  decided("m5", "deferred", TOMORROW),
  decided("m6", "completed"),
  decided("m7", "dismissed"),
];

const action = (
  n: number,
  source_ref: string,
  title: string,
  state: string,
  until_at: string | null = null,
) => ({
  id: `action:${String(n).repeat(32)}`,
  source_ref,
  title,
  state,
  until_at,
  created_at: ago(n * HOUR),
  updated_at: ago(n * HOUR),
});

export const ownerActions: Row[] = [
  action(1, messageId("m1"), "Call the hotel", "confirmed"),
  action(2, messageId("one that is gone"), "Find the old receipt", "deferred", dayAgo(1)),
  action(3, messageId("m2"), "Send the dates", "dismissed"),
];

const proposal = (id: string, name: string, policy: string): Row => {
  const { id: message_id, hash, text } = sampleMessage(name);
  return {
    id,
    message_id: message_id!,
    group_id: "trip:lisbon",
    state: "pending",
    hash: hash!,
    policy,
    evidence: [{ message_id, excerpt: text }],
    updated_at: ago(HOUR),
  };
};

export const linkProposals: Row[] = [
  proposal("group-link:current", "m1", POLICY),
  proposal("group-link:former", "m11", FORMER_POLICY),
];

export const topicProposals: Row[] = [
  {
    id: "group-candidate:garden",
    message_id: messageId("m2"),
    name: "Garden party",
    state: "pending",
    hash: sampleMessage("m2").hash!,
    evidence: [{ message_id: messageId("m2"), excerpt: sampleMessage("m2").text }],
    updated_at: ago(HOUR),
  },
];
