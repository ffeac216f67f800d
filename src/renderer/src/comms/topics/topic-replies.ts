import type * as z from "zod/mini";
import { figure, filledTexts, flag, list, record, text, theirs } from "../reply-parts";
import { topicChange } from "./topic-change";
import { topicGaps } from "./topic-view";

// What the topic service replies beside the view of one topic.

const topicItem = record({
  id: text,
  title: text,
  scope: text,
  /** Zero until the user has accepted one. */
  revision: figure,
  /** A group of the index, which can become a topic. */
  existing_group: flag,
});
export type TopicItem = z.infer<typeof topicItem>;
export const topicItems = list(topicItem);

/** Messages that a topic can be linked to. */
export const foundSources = list(
  record({ source_id: text, title: text, account: text, source_at: text, text }),
);
export type FoundSource = z.infer<typeof foundSources>[number];

export const createdTopic = record({ topic_id: text });

/** Words of the user that were saved. */
export const savedFeedback = record({ id: text });

/** What the user has said. */
export const topicRecording = record({
  source_id: text,
  revision: theirs,
  checksum: theirs,
  title: text,
  transcript: text,
});
export type TopicRecording = z.infer<typeof topicRecording>;
export const topicRecordings = list(topicRecording);

/** Corrections that the user's words lead to, and what they leave open. */
export const suggestion = record({ changes: list(topicChange), unresolved: filledTexts });

const briefItem = record({
  id: text,
  topic_id: text,
  section: text,
  title: text,
  text,
  reason: text,
  due_at: text,
  selected: flag,
});
export type BriefItem = z.infer<typeof briefItem>;

/** What matters in all topics. */
export const topicBrief = record({
  cutoff: text,
  policy: text,
  /** Its first items, and all that were considered. */
  top: list(briefItem),
  candidates: list(briefItem),
  /** How many more are selected. */
  remaining: figure,
  context_coverage: record({ state: text, observed_at: text }),
  coverage: list(topicGaps),
});
export type TopicBrief = z.infer<typeof topicBrief>;
