import { readLocal } from "@renderer/util/local-storage";
import { createExplanation, type ExplainedTopic, type Explanation, isUnsaved } from "./explanation";

/** As the user left them, also when that was in the middle of a save. Each account sees only its own. */
const begun = new Map<string, Explanation>();

const keyOf = (owner: string, topicId: string) => `comms:explanation:v1:${JSON.stringify([owner, topicId])}`;

/** What the user has begun to say about a topic, or nothing yet. */
export function explanationOf(owner: string, topic: ExplainedTopic): Explanation {
  const key = keyOf(owner, topic.topicId);
  const explanation = begun.get(key) ?? createExplanation(topic, key);
  begun.set(key, explanation);
  return explanation;
}

export function hasUnsavedExplanation(owner: string, topicId: string): boolean {
  const key = keyOf(owner, topicId);
  const explanation = begun.get(key);
  return explanation ? isUnsaved(explanation.store.getState()) : readLocal(key) !== null;
}
