import type { TopicScope } from "@shared/comms/topic-request";
import { isCalendarDay } from "@shared/util/calendar-day";
import { stringOrEmpty } from "@shared/util/loose";
import * as z from "zod/mini";
import { byName, figure, filledTexts, flag, list, record, returned, text, theirs } from "../reply-parts";
import { TOPIC_KEY, type TopicChange, topicChange } from "./topic-change";

// What the topic service replies about one topic.

const authority = returned({ system: text, id: text });

/** Also of a group of the index that can become a topic. */
export const topicMetadata = record({
  title: text,
  scope: z.transform((value: unknown) => stringOrEmpty(value) as TopicScope),
  /** The ids of messages and recordings. */
  sources: filledTexts,
  /** The record that the topic stands for. */
  authority_ref: z.transform((value: unknown) => (value ? authority.parse(value) : null)),
});
export type Authority = z.infer<typeof authority>;

const claim = record({
  text,
  kind: text,
  status: text,
  due_at: text,
  /** Who is responsible. */
  owner: text,
  /** Of a preference: the key of the claim that it is about. */
  target: text,
  basis: text,
  evidence: list(record({ quote: text, source_id: text, revision: text })),
  quote: text,
});
export type Claim = z.infer<typeof claim>;

const version = record({
  digest: text,
  /** Zero until the user has accepted one. */
  revision: figure,
  at: text,
  reviewer: text,
  payload: record({
    topic: topicMetadata,
    /** By key, in the order in which they are shown. */
    claims: byName(claim),
  }),
});
export type TopicVersion = z.infer<typeof version>;

/** Proposed changes that are decided on together. */
const proposal = record({
  id: text,
  digest: text,
  state: text,
  payload: record({ changes: list(topicChange) }),
});
export type Proposal = z.infer<typeof proposal>;

/** A list of what was shown of a topic, in a brief that was made before. */
const edition = record({
  id: text,
  cutoff: text,
  policy: text,
  top: list(record({ id: text, text, reason: text })),
});
export type Edition = z.infer<typeof edition>;

/** What is not known of a topic's sources. */
const gaps = { missing_sources: figure, first_observation_unknown: figure };
export const topicGaps = record({ ...gaps, topic_id: text });
export type TopicGaps = Pick<z.infer<typeof topicGaps>, keyof typeof gaps>;

/** A message or a recording that the topic rests on. */
const source = record({
  source_id: text,
  account: text,
  observed_at: text,
  availability: text,
  /** Only after the moment that the view is for. */
  later_acquired: flag,
  payload: record({
    chat_name: text,
    apple_title: text,
    text,
    transcript: text,
    chat_id: text,
    channel: text,
  }),
});
export type TopicSource = z.infer<typeof source>;

export const topicView = record({
  /** The version that the user has accepted last. */
  topic: version,
  proposals: list(proposal),
  source_versions: theirs,
  /** The moment that a look at the past is for. */
  cutoff: text,
  warnings: list(record({ claim_id: text })),
  /** Sources that nothing was concluded from yet. */
  unassessed: list(record({ source_id: text, text })),
  briefs: list(edition),
  history: list(version),
  coverage: record(gaps),
  sources: list(source),
});
export type TopicView = z.infer<typeof topicView>;

export const pendingProposals = ({ proposals }: TopicView): Proposal[] =>
  proposals.filter(({ state }) => state !== "accept" && state !== "reject");

/**
 * The topic's name and sources as the user has last asked for them, also while that waits for review: another edit of what
 * is accepted so far would take it back.
 */
export function latestMetadata(view: TopicView) {
  const changes = pendingProposals(view).flatMap(({ payload }) => payload.changes);
  const asked = changes.findLast(({ key, whole }) => key === TOPIC_KEY && whole.feedback_id);
  return asked ? topicMetadata.parse(asked.whole.value) : view.topic.payload.topic;
}

/**
 * The accepted claims as the user has last corrected them, in a proposal or in what they are preparing now: another
 * correction of what is accepted so far would take theirs back.
 */
export function latestClaims(view: TopicView, prepared: TopicChange[]): Record<string, Claim> {
  const proposed = pendingProposals(view).flatMap(({ payload }) => payload.changes);
  const corrected = [...proposed.filter(({ whole }) => whole.feedback_id), ...prepared];
  const latest = Object.entries(view.topic.payload.claims).map(([key, accepted]) => {
    const correction = corrected.findLast((change) => change.key === key);
    return [key, correction ? claim.parse(correction.whole.value) : accepted] as const;
  });
  return Object.fromEntries(latest);
}

/** A look at the past, where nothing can be changed. */
export const isHistorical = ({ cutoff }: TopicView): boolean => cutoff !== "";

/** What is entered as a local date and time, as the service takes it. */
export const utcTime = (local: string): string => new Date(local).toISOString();

/** The other way round; empty for what is no time. */
export function localInput(time: string): string {
  if (isCalendarDay(time)) return `${time}T00:00`;
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return "";
  const local = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return local.toISOString().replace(/(:00)?(\.000)?Z$/, "");
}
