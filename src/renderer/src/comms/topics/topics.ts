import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import type { TopicMode, TopicScope } from "@shared/comms/topic-request";
import type { Unsubscribe } from "@shared/util/emitter";
import { parseJson } from "@shared/util/json";
import { createStaleGuard, takeNewest } from "@shared/util/stale-guard";
import * as z from "zod/mini";
import { createStore } from "zustand/vanilla";
import type { FeedPlace } from "../conversations/feed";
import { type BegunEdit, keepEdit, type TopicContent } from "./begun-edit";
import type { Gate } from "./gate";
import { hasUnsavedExplanation } from "./kept-explanations";
import { readTopics } from "./requests";
import { type FoundSource, foundSources, type TopicBrief, type TopicItem, topicItems } from "./topic-replies";
import { type Authority, type TopicView, topicMetadata, topicView, utcTime } from "./topic-view";

/** The form for a new topic, or for the name and sources of one. */
export interface TopicForm {
  isShown: boolean;
  name: string;
  scope: TopicScope;
  /** The ids of the chosen messages, in the order of choosing. */
  sources: string[];
  /** The record that the topic stands for. */
  authority: Authority | null;
  /** The topic that is edited, as it was when that began. */
  target: { topicId: string; digest: string; sourceVersions: unknown } | null;
  /** What came with an edit or a group, and what the user had entered before; null without either. */
  filled: { from: TopicContent; before: EnteredTopic } | null;
  query: string;
  /** How many messages the query finds; null until it has been searched for. */
  matches: number | null;
  found: FoundSource[];
}

/** More of a message than its two lines show. */
const SHOWN_LENGTH = 400;
const shortened = (source: FoundSource) => ({ ...source, text: source.text.slice(0, SHOWN_LENGTH) });

/** What is ticked goes along, so it stays in the list, above what is found next. */
export function withTicked(chosen: string[], found: FoundSource[], next: FoundSource[]): FoundSource[] {
  const ticked = found.filter(({ source_id }) => chosen.includes(source_id));
  const ids = ticked.map(({ source_id }) => source_id);
  return [...ticked, ...next.filter(({ source_id }) => !ids.includes(source_id))];
}

type EnteredTopic = Pick<TopicForm, "name" | "scope" | "sources" | "found">;

/** What the user themselves has entered for a new topic. The other name of one that is edited is none for it. */
export function newTopicOf({ name, scope, sources, found, target, filled }: TopicForm): EnteredTopic {
  if (!filled) return { name, scope, sources, found };
  const { from, before } = filled;
  return {
    ...before,
    found: withTicked(before.sources, before.found, found),
    ...(!target && name !== from.name && { name }),
  };
}

/** What the user has changed in the topic that is edited. */
export const editOf = ({ name, sources, found, filled }: TopicForm): BegunEdit => ({
  name,
  sources,
  from: filled?.from ?? { name, sources },
  // Also what was left out, to be ticked again.
  found: found
    .filter(({ source_id }) => [...sources, ...(filled?.from.sources ?? [])].includes(source_id))
    .map(shortened),
});

const newTopic = z.object({
  name: z.string(),
  scope: z.enum(["personal", "family", "work"]),
  sources: z.array(z.string()),
  found: foundSources,
});

/**
 * What each account has begun to enter for a new topic. It outlives the view and also the window, but for the search: of
 * what that found, the chosen messages stay in sight.
 */
const begun = new Map<string, Partial<TopicForm>>();

const keyOf = (owner: string) => `comms:new-topic:v1:${owner}`;

const keptBy = (owner: string) => newTopic.safeParse(parseJson(readLocal(keyOf(owner)) ?? "")).data;
const begunBy = (owner: string): Partial<TopicForm> => begun.get(owner) ?? keptBy(owner) ?? {};

function keepBegun(owner: string, form: TopicForm): void {
  const { target, query, matches } = form;
  if (target) keepEdit(owner, target.topicId, editOf(form));
  const entered = newTopicOf(form);
  begun.set(owner, { ...entered, query, matches });
  // Also those of an earlier search.
  const seen = new Map(
    [...(keptBy(owner)?.found ?? []), ...entered.found].map((each) => [each.source_id, each]),
  );
  const chosen = entered.sources.flatMap((id) => seen.get(id) ?? []).map(shortened);
  const isEmpty = !entered.name && entered.sources.length === 0;
  keepText(keyOf(owner), isEmpty ? null : JSON.stringify({ ...entered, found: chosen }));
}

/** The form for an edit or a group. */
export const filledForm = (
  form: TopicForm,
  content: Omit<EnteredTopic, "found"> & Pick<TopicForm, "authority" | "target">,
): TopicForm => ({
  ...form,
  ...content,
  isShown: true,
  filled: { from: { name: content.name, sources: content.sources }, before: newTopicOf(form) },
});

export type TopicTab = "now" | "changes" | "history" | "sources";

interface TopicsState {
  items: TopicItem[];
  scope: TopicScope;
  /** Empty while the list is shown. */
  openId: string;
  /** The open topic; null until it has been read. */
  view: TopicView | null;
  tab: TopicTab;
  /** The conversation in the reader. */
  feed: FeedPlace | null;
  /** The moment that a look at the past is for, as entered. */
  cutoff: string;
  mode: TopicMode;
  /** In which the open topic was read; the form may say something else by now. */
  viewMode: TopicMode;
  /** Whether the panel for explaining and correcting is open. */
  isExplaining: boolean;
  showsBrief: boolean;
  brief: TopicBrief | null;
  /** With the items beyond its first ones. */
  showsWholeBrief: boolean;
  form: TopicForm;
  /** Tasks that run. One that ends must not free the buttons of another. */
  tasks: number;
  failed: boolean;
}

const EMPTY_FORM: TopicForm = {
  isShown: false,
  name: "",
  scope: "personal",
  sources: [],
  authority: null,
  target: null,
  filled: null,
  query: "",
  matches: null,
  found: [],
};

const START: TopicsState = {
  items: [],
  scope: "all",
  openId: "",
  view: null,
  tab: "now",
  feed: null,
  cutoff: "",
  mode: "recorded",
  viewMode: "recorded",
  isExplaining: false,
  showsBrief: false,
  brief: null,
  showsWholeBrief: false,
  form: EMPTY_FORM,
  tasks: 0,
  failed: false,
};

export const areTopicsBusy = ({ tasks }: TopicsState) => tasks > 0;

interface OpenOptions {
  /** Asks for the moment in the form on the history tab, and leaves that tab open. */
  historical?: boolean;
  tab?: TopicTab;
}

/** All that the view of the topics knows and does. */
export function createTopics(showsBrief: boolean, owner: string, gate: Gate) {
  const form = { ...EMPTY_FORM, ...begunBy(owner) };
  const store = createStore<TopicsState>(() => ({ ...START, showsBrief, form }));
  store.subscribe((state, before) => state.form !== before.form && keepBegun(owner, state.form));
  const { getState: now, setState: set } = store;
  const lists = createStaleGuard();
  const views = createStaleGuard();
  let isOpen = false;

  function start(): Unsubscribe {
    isOpen = true;
    return () => {
      isOpen = false;
      lists.drop();
      views.drop();
    };
  }

  /** Everything that the user starts: it locks the buttons, and all that fails is told in the same words. */
  async function run(task: () => Promise<unknown>): Promise<void> {
    set(({ tasks }) => ({ tasks: tasks + 1, failed: false }));
    await task().catch(() => set({ failed: true }));
    set(({ tasks }) => ({ tasks: tasks - 1 }));
  }

  async function loadList(): Promise<void> {
    const reply = readTopics({ op: "list", scope: now().scope });
    await takeNewest(lists, reply, (data) => set({ items: topicItems.parse(data) })).catch(() =>
      set({ failed: true }),
    );
  }

  /** A group of the index is no topic yet: it fills the form for one. */
  async function openGroup(id: string): Promise<void> {
    await takeNewest(views, readTopics({ op: "group_seed", group_id: id }), (data) => {
      const { title: name, scope, sources, authority_ref: authority } = topicMetadata.parse(data);
      const form = filledForm(now().form, { name, scope, sources, authority, target: null });
      set({ openId: "", view: null, showsBrief: false, form });
    });
  }

  async function open(id: string, { historical = false, tab = "now" }: OpenOptions = {}): Promise<void> {
    if (!isOpen) return;
    if (now().items.some((item) => item.existing_group && item.id === id)) return openGroup(id);
    // What the user hasn't finished is in sight again, unless they have just put it away.
    if (id !== now().openId && hasUnsavedExplanation(owner, id)) set({ isExplaining: true });
    set({ openId: id, view: null, showsBrief: false, feed: null });
    const { cutoff, mode } = now();
    const past = historical && cutoff ? { cutoff: utcTime(cutoff), mode } : {};
    await takeNewest(views, readTopics({ op: "show", topic_id: id, ...past }), (data) =>
      set({ view: topicView.parse(data), viewMode: mode, ...(!historical && { tab, cutoff: "" }) }),
    );
  }

  /** After a change: what the list and the topic have become, unless the user has gone on to another one. */
  async function changed(topicId: string, tab?: TopicTab): Promise<void> {
    if (!isOpen) return;
    await loadList();
    if (now().openId === topicId) await open(topicId, { tab });
  }

  /** The topic went off the screen though the user didn't leave it: it is read anew, or the connection was lost. */
  function isInterrupted(topicId: string): boolean {
    const { openId, view, isExplaining } = now();
    return gate.store.getState().isShut || (isExplaining && openId === topicId && view === null);
  }

  function leave(showsBriefNow: boolean): void {
    views.drop();
    set({ openId: "", view: null, showsBrief: showsBriefNow });
  }

  function changeScope(scope: TopicScope): void {
    set({ scope, brief: null });
    void loadList();
  }

  return {
    store,
    owner,
    start,
    isOpen: () => isOpen,
    isInterrupted,
    run,
    loadList,
    open,
    changed,
    changeScope,
    showList: () => leave(false),
    showBrief: () => leave(true),
  };
}

export type Topics = ReturnType<typeof createTopics>;

export interface TopicProps {
  topics: Topics;
  /** The open topic, as last read. */
  view: TopicView;
}
