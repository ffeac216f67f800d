import { recordOf } from "@shared/util/loose";
import type * as z from "zod/mini";
import { filledTexts, list, record, returned, text } from "../reply-parts";

/** The key of a change to the topic itself; every other key is that of a claim. */
export const TOPIC_KEY = "$topic";

/** What is proposed to change in a topic. */
export const topicChange = returned({
  key: text,
  value: record({
    text,
    /** In place of a text, where the topic itself changes. */
    title: text,
    kind: text,
    status: text,
    due_at: text,
    sources: filledTexts,
  }),
  reason: text,
  evidence: list(record({ quote: text })),
  quote: text,
  depends_on: filledTexts,
});
export type TopicChange = z.infer<typeof topicChange>;

/** The change with another value in one of its fields. */
export const withValue = ({ whole }: TopicChange, field: "text" | "title", words: string): TopicChange =>
  topicChange.parse({ ...whole, value: { ...recordOf(whole.value), [field]: words } });

export const wordsOf = ({ value }: TopicChange): string => value.text || value.title;

/** The change in other words. */
export const reworded = (change: TopicChange, words: string): TopicChange =>
  withValue(change, change.key === TOPIC_KEY ? "title" : "text", words);
