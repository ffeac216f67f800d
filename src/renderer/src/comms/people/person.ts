import type * as z from "zod/mini";
import { byName, filledTexts, list, number, record, text, truth } from "../reply-parts";

// What the index of messages replies about one person.

/** An address of the person; only a verified one proves who somebody is. */
const localIdentity = record({ kind: text, value: text, verified_at: text });
export type LocalIdentity = z.infer<typeof localIdentity>;

/** A conversation that they take part in. */
export const personFeed = record({
  id: text,
  name: text,
  channel: text,
  account: text,
  message_count: number,
  latest_at: text,
  participants: filledTexts,
  latest_preview: text,
  sent_by_person_count: number,
  in_chat_with_count: number,
  media_count: number,
  suggested_count: number,
});
export type PersonFeed = z.infer<typeof personFeed>;

export const feedsReply = record({
  items: list(personFeed),
  next_cursor: text,
  identities: list(localIdentity),
});

/** All that the index knows of them, however long ago. */
export const personReply = record({
  conversations: list(record({ chat_id: text, items: list(record({ sender: text })) })),
});

const counts = byName(number);

export const activityDay = record({
  /** Such as 2026-12-24. */
  date: text,
  confirmed_count: number,
  channels: counts,
  confirmed_channels: counts,
  /** By channel, then by hour from "00" to "23". */
  confirmed_channel_hours: byName(counts),
});
export type ActivityDay = z.infer<typeof activityDay>;

export const activityReply = record({
  days: list(activityDay),
  /** The sources that it comes from, each with what it failed with, if it did. */
  coverage: list(record({ source: text, error: truth })),
  confirmed_total: number,
  suggested_total: number,
});
export type Activity = z.infer<typeof activityReply>;

export const personEvent = record({
  id: text,
  channel: text,
  /** A "call" or a "recording" opens in the activity reader. */
  kind: text,
  feed_id: text,
  feed_name: text,
  at: text,
  direction: text,
  association: text,
  person_role: text,
  attachments: list(record({ name: text, mime_type: text })),
  url: text,
  duration_seconds: number,
});
export type PersonEvent = z.infer<typeof personEvent>;

export const eventsReply = record({ items: list(personEvent), next_cursor: text });

/** An address seen in the headers of a person's mails, which is not theirs until the owner says so. */
export const contactCandidate = record({
  id: text,
  value: text,
  review_state: text,
  confidence: text,
  observed_count: number,
  latest_at: text,
  identity_owner: text,
  evidence: list(
    record({
      message_id: text,
      sender: text,
      at: text,
      account: text,
      conversation_name: text,
      association: text,
    }),
  ),
});
export type ContactCandidate = z.infer<typeof contactCandidate>;

export const candidatesReply = record({ items: list(contactCandidate), next_cursor: text });

/** A call, or what a voice memo says; the other of the two is empty. */
export const spokenReply = record({
  item: record({ direction: text, duration_seconds: number }),
  processing: record({ status: text, transcript: text }),
});
export type Spoken = z.infer<typeof spokenReply>;
