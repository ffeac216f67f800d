import { canonicalChange } from "@shared/util/canonical";
import { addOnce, forgetWish } from "../add-once";
import { changeTopics, readTopics } from "./requests";
import type { TopicChange } from "./topic-change";
import { pendingProposals, topicView } from "./topic-view";

/** What the changes come to, whichever words of the user they go back to. */
const effectOf = (changes: TopicChange[]) => canonicalChange(changes.map(({ key, value }) => [key, value]));

/** Leaves changes to a topic for the user's review, once. */
export async function proposeChanges(
  version: { topic_id: string; expected_revision: string },
  changes: TopicChange[],
): Promise<void> {
  const { topic_id } = version;
  const wish = `${topic_id} ${effectOf(changes)}`;
  await addOnce({
    wish,
    known: [],
    read: async () => pendingProposals(topicView.parse(await readTopics({ op: "show", topic_id }))),
    isIt: ({ payload }) => effectOf(payload.changes) === effectOf(changes),
    async send() {
      await changeTopics("propose", { ...version, changes: changes.map(({ whole }) => whole) });
      return { id: "" };
    },
  });
  forgetWish(wish);
}
