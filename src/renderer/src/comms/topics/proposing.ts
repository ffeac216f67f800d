import { addOnce, forgetWish } from "../add-once";
import { proposeChanges } from "./propose-changes";
import { changeTopics, readTopics } from "./requests";
import { TOPIC_KEY, topicChange } from "./topic-change";
import { createdTopic, foundSources, savedFeedback, topicItems } from "./topic-replies";
import { latestMetadata, type TopicView } from "./topic-view";
import { filledForm, newTopicOf, type TopicForm, type Topics, withTicked } from "./topics";

export const editForm = ({ store }: Topics, change: Partial<TopicForm>) =>
  store.setState(({ form }) => ({ form: { ...form, ...change } }));

export function toggleForm(topics: Topics): void {
  const { form } = topics.store.getState();
  const isShown = !form.isShown;
  editForm(topics, { ...newTopicOf(form), isShown, target: null, authority: null, filled: null });
}

export async function searchSources(topics: Topics): Promise<void> {
  const { query } = topics.store.getState().form;
  const matches = foundSources.parse(await readTopics({ op: "sources", query }));
  const { sources, found, query: typed } = topics.store.getState().form;
  editForm(topics, {
    found: withTicked(sources, found, matches),
    matches: typed === query ? matches.length : null,
  });
}

export async function importRecords(topics: Topics): Promise<void> {
  await changeTopics("import_records", {});
  editForm(topics, { isShown: true });
}

/** Fills the form with the open topic. */
export function editTopic(topics: Topics, view: TopicView, shownTitle: string): void {
  const { title, scope, sources, authority_ref: authority } = latestMetadata(view);
  const { form, openId: topicId } = topics.store.getState();
  const target = { topicId, digest: view.topic.digest, sourceVersions: view.source_versions };
  const name = title || shownTitle;
  topics.store.setState({ form: filledForm(form, { name, scope, sources, authority, target }) });
  topics.showList();
}

type NewTopic = Pick<TopicForm, "scope" | "sources"> & { title: string; authority_ref?: object };

/**
 * Sends the form. What it asks for then waits for the user's review. Messages that were asked for but not searched yet come
 * first: the user may want to tick some.
 */
export async function proposeTopic(topics: Topics): Promise<void> {
  const { name, scope, sources, authority, target, filled, query, matches } = topics.store.getState().form;
  if (query.trim() && matches === null) return searchSources(topics);
  const metadata = { title: name, scope, sources, ...(authority && { authority_ref: authority.whole }) };
  const topicId = target ? await proposeEdit(target, metadata) : await createTopic(topics.owner, metadata);
  const next = { name: "", sources: [], ...filled?.before };
  editForm(topics, { ...next, isShown: false, authority: null, target: null, filled: null });
  if (!topics.isOpen()) return;
  await topics.loadList();
  // The user may have gone on to another topic.
  const { openId, showsBrief } = topics.store.getState();
  if (!openId && !showsBrief) await topics.open(topicId, { tab: "changes" });
}

/** The id of the new topic. */
async function createTopic(owner: string, metadata: NewTopic): Promise<string> {
  const { title, scope } = metadata;
  const wish = JSON.stringify([owner, metadata]);
  const { id } = await addOnce({
    wish,
    read: async () => topicItems.parse(await readTopics({ op: "list", scope })),
    isIt: (item) => !item.existing_group && item.title.trim() === title.trim(),
    send: async () => ({ id: createdTopic.parse(await changeTopics("create", metadata)).topic_id }),
  });
  forgetWish(wish);
  return id;
}

/** A change must go back to words of the user, so the edit is put into words first. */
async function proposeEdit(
  target: NonNullable<TopicForm["target"]>,
  metadata: { title: string; sources: string[] },
): Promise<string> {
  const topic = { topic_id: target.topicId, expected_revision: target.digest };
  const transcript = `${metadata.title} · ${metadata.sources.join(", ")}`;
  const feedback = await changeTopics("feedback", {
    ...topic,
    expected_sources: target.sourceVersions,
    transcript,
  });
  const { id } = savedFeedback.parse(feedback);
  const change = { key: TOPIC_KEY, value: metadata, feedback_id: id, quote: transcript };
  await proposeChanges(topic, [topicChange.parse(change)]);
  return target.topicId;
}
