import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { parseJson } from "@shared/util/json";
import type * as z from "zod/mini";
import { filledTexts, record, text } from "../reply-parts";
import { foundSources } from "./topic-replies";

/** What the form changes of a topic: its name, and the ids of its messages. */
const content = { name: text, sources: filledTexts };

const begunEdit = record({
  ...content,
  /** What the topic had when the user began. */
  from: record(content),
  /** The ticked messages, as far as they were found here. */
  found: foundSources,
});
export type BegunEdit = z.infer<typeof begunEdit>;
export type TopicContent = BegunEdit["from"];

const keyOf = (owner: string, topicId: string) => `comms:topic-edit:v1:${JSON.stringify([owner, topicId])}`;

/** What the user has begun to change in a topic. Without anything, it reads as no change. */
export const readEdit = (owner: string, topicId: string): BegunEdit =>
  begunEdit.parse(parseJson(readLocal(keyOf(owner, topicId)) ?? ""));

/** Keeps it on this device until it is proposed, which null stands for, or taken back. */
export function keepEdit(owner: string, topicId: string, edit: BegunEdit | null): void {
  const isChanged = edit && (edit.name !== edit.from.name || `${edit.sources}` !== `${edit.from.sources}`);
  keepText(keyOf(owner, topicId), isChanged ? JSON.stringify(edit) : null);
}

/** The same changes, made in the topic as it is now. */
export function goneOn({ name, sources, from }: BegunEdit, now: TopicContent): TopicContent {
  const isOwn = (id: string) => !from.sources.includes(id);
  return {
    name: name.trim() && name !== from.name ? name : now.name,
    sources: [
      ...now.sources.filter((id) => isOwn(id) || sources.includes(id)),
      ...sources.filter((id) => isOwn(id) && !now.sources.includes(id)),
    ],
  };
}
