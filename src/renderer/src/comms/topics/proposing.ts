import { addOnce, forgetWish } from "../add-once";
import { type BegunEdit, goneOn, keepEdit, readEdit } from "./begun-edit";
import { proposeChanges } from "./propose-changes";
import { changeTopics, readTopics } from "./requests";
import { TOPIC_KEY, topicChange } from "./topic-change";
import { createdTopic, foundSources, savedFeedback, topicItems } from "./topic-replies";
import { latestMetadata, type TopicView, topicView } from "./topic-view";
import { editOf, filledForm, newTopicOf, type TopicForm, type Topics, withTicked } from "./topics";

export const editForm = ({ store }: Topics, change: Partial<TopicForm>) =>
  store.setState(({ form }) => ({ form: { ...form, ...change } }));

export function toggleForm(topics: Topics): void {
  const { form } = topics.store.getState();
  const isShown = !form.isShown;
  // Whoever closes an edit gives it up.
  if (form.target) keepEdit(topics.owner, form.target.topicId, null);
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

/** The form for the topic as it is now, with what the user has begun to change in it. */
function formForEdit(form: TopicForm, topicId: string, view: TopicView, edit: BegunEdit): TopicForm {
  const { digest, payload } = view.topic;
  const { title, scope, sources, authority_ref: authority } = latestMetadata(view);
  const target = { topicId, digest, sourceVersions: view.source_versions };
  const name = title || payload.topic.title;
  const filled = filledForm(form, { name, scope, sources, authority, target });
  const changed = goneOn(edit, filled);
  return {
    ...filled,
    ...changed,
    found: withTicked([...changed.sources, ...edit.from.sources], edit.found, filled.found),
  };
}

/** Fills the form with the open topic. */
export function editTopic(topics: Topics, view: TopicView): void {
  const { form, openId } = topics.store.getState();
  topics.store.setState({ form: formForEdit(form, openId, view, readEdit(topics.owner, openId)) });
  topics.showList();
}

/** Another change of the topic may have been accepted since the edit began. */
async function upToDate(form: TopicForm): Promise<TopicForm> {
  if (!form.target) return form;
  const { topicId } = form.target;
  const view = topicView.parse(await readTopics({ op: "show", topic_id: topicId }));
  return formForEdit(form, topicId, view, editOf(form));
}

type NewTopic = Pick<TopicForm, "scope" | "sources"> & { title: string; authority_ref?: object };

/**
 * Sends the form. What it asks for then waits for the user's review. Messages that were asked for but not searched yet come
 * first: the user may want to tick some.
 */
export async function proposeTopic(topics: Topics): Promise<void> {
  const entered = topics.store.getState().form;
  if (entered.query.trim() && entered.matches === null) return searchSources(topics);
  const form = await upToDate(entered);
  const { name, scope, sources, authority, target, filled } = form;
  const metadata = { title: name, scope, sources, ...(authority && { authority_ref: authority.whole }) };
  const topicId = target ? await proposeEdit(target, metadata) : await createTopic(topics.owner, metadata);
  if (target) keepEdit(topics.owner, topicId, null);
  const next = { name: "", sources: [], ...filled?.before, found: newTopicOf(form).found };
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
