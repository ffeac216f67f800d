import { count, type Row, row, rows, str } from "../replies";

interface CloudField {
  id: string;
  kind: string;
  verification: string;
  /** Empty when the owner entered it. */
  sourceProvider: string;
  sourceObservedAt: string;
  updatedAt: string;
  createdAt: string;
}

/** An address or a number of a private cloud contact. */
export interface CloudContactPoint extends CloudField {
  value: string;
  labels: string[];
}

/** Whatever else is known of a private cloud contact. */
interface CloudDetail extends CloudField {
  label: string;
  displayValue: string;
  valueJson: Row;
}

export type ContactField = CloudContactPoint | CloudDetail;

export interface CloudPerson {
  id: string;
  name: string;
  points: CloudContactPoint[];
  details: CloudDetail[];
  photoAvailable: boolean;
}

/** An address of a person in the local index; only a verified one proves who somebody is. */
export interface LocalIdentity {
  kind: string;
  value: string;
  verified_at: string;
}

// An alias, not an interface: the reader of a conversation takes any record.
export type PersonFeed = {
  id: string;
  name: string;
  channel: string;
  account: string;
  message_count: number;
  latest_at: string;
  participants: string[];
  latest_preview: string;
  sent_by_person_count: number;
  in_chat_with_count: number;
  media_count: number;
  suggested_count: number;
};

type Counts = Record<string, number>;

export interface ActivityDay {
  /** Such as 2026-12-24. */
  date: string;
  confirmed_count: number;
  channels: Counts;
  confirmed_channels: Counts;
  /** By channel, then by hour from "00" to "23". */
  confirmed_channel_hours: Record<string, Counts>;
}

export interface PersonEvent {
  id: string;
  channel: string;
  /** A "call" or a "recording" opens in the activity reader. */
  kind: string;
  feed_id: string;
  feed_name: string;
  at: string;
  direction: string;
  association: string;
  person_role: string;
  attachments: { name: string; mime_type: string }[];
  url: string;
  duration_seconds: number;
}

/** An address seen in the headers of a person's mails, which is not theirs until the owner says so. */
export interface ContactCandidate {
  id: string;
  value: string;
  review_state: string;
  confidence: string;
  observed_count: number;
  latest_at: string;
  identity_owner: string;
  evidence: ContactEvidence[];
}

interface ContactEvidence {
  message_id: string;
  sender: string;
  at: string;
  account: string;
  conversation_name: string;
  association: string;
}

const texts = (value: unknown): string[] => (Array.isArray(value) ? value.map(str).filter(Boolean) : []);

const byName = <Value>(value: unknown, read: (each: unknown) => Value): Record<string, Value> =>
  Object.fromEntries(Object.entries(row(value)).map(([name, each]) => [name, read(each)]));

const counts = (value: unknown): Counts => byName(value, count);

const cloudField = (from: Row): CloudField => ({
  id: str(from.id),
  kind: str(from.kind),
  verification: str(from.verification),
  sourceProvider: str(from.sourceProvider),
  sourceObservedAt: str(from.sourceObservedAt),
  updatedAt: str(from.updatedAt),
  createdAt: str(from.createdAt),
});

const contactPoint = (from: Row): CloudContactPoint => ({
  ...cloudField(from),
  value: str(from.value),
  labels: texts(from.labels),
});

const detail = (from: Row): CloudDetail => ({
  ...cloudField(from),
  label: str(from.label),
  displayValue: str(from.displayValue),
  valueJson: row(from.valueJson),
});

/** From the `data` of a reply about one private cloud contact. */
export function cloudPerson(data: unknown): CloudPerson {
  const from = row(data);
  const { id, name } = row(from.person);
  return {
    id: str(id),
    name: str(name),
    points: rows(from.points).map(contactPoint),
    details: rows(from.details).map(detail),
    photoAvailable: from.photoAvailable === true,
  };
}

export const localIdentity = (from: Row): LocalIdentity => ({
  kind: str(from.kind),
  value: str(from.value),
  verified_at: str(from.verified_at),
});

export const personFeed = (from: Row): PersonFeed => ({
  id: str(from.id),
  name: str(from.name),
  channel: str(from.channel),
  account: str(from.account),
  message_count: count(from.message_count),
  latest_at: str(from.latest_at),
  participants: texts(from.participants),
  latest_preview: str(from.latest_preview),
  sent_by_person_count: count(from.sent_by_person_count),
  in_chat_with_count: count(from.in_chat_with_count),
  media_count: count(from.media_count),
  suggested_count: count(from.suggested_count),
});

export const activityDay = (from: Row): ActivityDay => ({
  date: str(from.date),
  confirmed_count: count(from.confirmed_count),
  channels: counts(from.channels),
  confirmed_channels: counts(from.confirmed_channels),
  confirmed_channel_hours: byName(from.confirmed_channel_hours, counts),
});

export const personEvent = (from: Row): PersonEvent => ({
  id: str(from.id),
  channel: str(from.channel),
  kind: str(from.kind),
  feed_id: str(from.feed_id),
  feed_name: str(from.feed_name),
  at: str(from.at),
  direction: str(from.direction),
  association: str(from.association),
  person_role: str(from.person_role),
  attachments: rows(from.attachments).map(({ name, mime_type }) => ({
    name: str(name),
    mime_type: str(mime_type),
  })),
  url: str(from.url),
  duration_seconds: count(from.duration_seconds),
});

export const contactCandidate = (from: Row): ContactCandidate => ({
  id: str(from.id),
  value: str(from.value),
  review_state: str(from.review_state),
  confidence: str(from.confidence),
  observed_count: count(from.observed_count),
  latest_at: str(from.latest_at),
  identity_owner: str(from.identity_owner),
  evidence: rows(from.evidence).map((seen) => ({
    message_id: str(seen.message_id),
    sender: str(seen.sender),
    at: str(seen.at),
    account: str(seen.account),
    conversation_name: str(seen.conversation_name),
    association: str(seen.association),
  })),
});
