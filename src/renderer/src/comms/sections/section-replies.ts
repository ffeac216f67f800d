import type * as z from "zod/mini";
import { conversation } from "../conversations/conversation";
import { figure, filledTexts, flag, list, record, text } from "../reply-parts";

// What is replied to the sections of the panel.

/** Words that a suggestion rests on. */
const evidence = list(record({ excerpt: text }));
export type Evidence = z.infer<typeof evidence>;

/** What stands in a list: something to do, a person, a topic, or what is proposed for one. Each has its own of these. */
export const listItem = record({
  id: text,
  /** "person", or the kind of a topic. */
  kind: text,
  name: text,
  title: text,
  display_name: text,
  chat_name: text,
  proposed_action: text,
  contact_kind: text,
  contact_value: text,
  topic_type: text,
  channel: text,
  account: text,
  source_at: text,
  latest_at: text,
  at: text,
  text,
  description: text,
  origin: text,
  /** What the user has decided; empty before that. */
  work_state: text,
  conversation_id: text,
  /** What a task of the user's own was made of. */
  source_ref: text,
  evidence,
});
export type ListItem = z.infer<typeof listItem>;

const lane = record({ count: figure, items: list(listItem) });

export const attentionReply = record({
  lanes: record({ to_do: lane, suggestions: lane, later: lane, done: lane }),
  /** How far the messages have been looked through. */
  processing: record({
    unclassified: figure,
    usage: record({ hour_calls: figure, day_calls: figure }),
  }),
});
export type Attention = z.infer<typeof attentionReply>;

/** People and topics, or contact points that are nobody's yet. */
export const directoryReply = record({ items: list(listItem) });

/** Links to topics that are proposed for messages and recordings, and new topics. */
export const reviewsReply = record({
  items: list(listItem),
  candidates: list(listItem),
  recordings: list(listItem),
});

/** What belongs to a topic. */
export const contextReply = record({ conversations: list(conversation), evidence });
export type TopicContext = z.infer<typeof contextReply>;

const source = record({
  id: text,
  name: text,
  channel: text,
  access: text,
  freshness: text,
  coverage: text,
  coverage_note: text,
  checked_at: text,
  last_successful_refresh: text,
  error_code: text,
  failure_kind: text,
  capabilities: filledTexts,
});
export type Source = z.infer<typeof source>;
export const connectionsReply = record({ items: list(source) });

const check = { status: text, code: text, error: record({ code: text }) };

/** What the check of this computer found out. */
export const probeReply = record({
  checked_at: text,
  sources: list(record({ ...check, channel: text })),
  call_sources: list(record({ ...check, source: text })),
});
export type Probe = z.infer<typeof probeReply>;

export const refreshReply = record({ partial: flag });

/** Whether mail may be sent to the classification service. */
export const consentReply = record({ gmail: flag });

export const classificationReply = record({
  operation: text,
  classification: record({ processed: figure, calls: figure }),
});
