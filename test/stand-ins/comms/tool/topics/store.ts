/*
 * Defines how topics, their versions and proposals are stored, and the functions that read and
 * write them. A topic grows by whole versions, and a change to it waits in a proposal until it is
 * reviewed. Digests tie a decision to the state the owner saw: one for each version and one for
 * each saved proposal.
 */
import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import type { TopicScope } from "@shared/comms/topic-request";
import type { State } from "../../../hosted/state";
import { ago } from "../../index/times";

export interface TopicMetadata {
  title: string;
  scope: TopicScope;
  /** Ids of messages. */
  sources: string[];
  authority_ref?: { system: string; id: string };
}

export interface TopicClaim {
  text: string;
  kind: string;
  status: string;
  basis: string;
  due_at?: string;
  evidence?: { quote: string; source_id: string; revision: string }[];
}

export interface TopicChange {
  /** "$topic" for the topic itself, else that of a claim. */
  key: string;
  value: TopicMetadata | TopicClaim;
  reason?: string;
  evidence?: { quote: string }[];
  quote?: string;
  depends_on?: string[];
  feedback_id?: string;
}

/** What the owner has accepted; version 0 is the topic that still awaits its first review. */
export interface TopicVersion {
  digest: string;
  revision: number;
  at: string;
  reviewer: string;
  payload: { topic: Partial<TopicMetadata>; claims: Record<string, TopicClaim> };
}

/**
 * A proposal in the state defer is still open, while accept and reject close it.
 */
export interface TopicProposal {
  id: string;
  topic_id: string;
  digest: string;
  state: "pending" | "accept" | "reject" | "defer";
  until_at?: string;
  payload: { changes: TopicChange[] };
}

export interface Topic {
  id: string;
  /** As proposed at first. */
  title: string;
  scope: TopicScope;
  /** Oldest first. */
  versions: TopicVersion[];
}

/**
 * JSON.stringify follows the order of properties, so equal content with its keys in another order
 * gives another digest.
 */
export const digestOf = (value: unknown): string => sha256(JSON.stringify(value));

/**
 * The digest covers the revision and the payload but not the time or reviewer. The same payload
 * under a later revision therefore has a different digest.
 */
export const makeVersion = (revision: number, payload: TopicVersion["payload"]): TopicVersion => ({
  digest: digestOf([revision, payload]),
  revision,
  at: ago(0),
  reviewer: "owner",
  payload,
});

/**
 * A topic has at least one version, because createTopic starts it with version 0.
 */
export const currentVersion = ({ versions }: Topic): TopicVersion => versions.at(-1)!;

export const readTopics = (own: State): Topic[] => own.all<Topic>("topic");
export const saveTopic = (own: State, topic: Topic): void => own.set("topic", topic.id, topic);

export const readProposals = (own: State, topicId: string): TopicProposal[] =>
  own.all<TopicProposal>("proposal").filter(({ topic_id }) => topic_id === topicId);

export function saveProposal(own: State, proposal: Omit<TopicProposal, "digest">): TopicProposal {
  // The digest is taken over the proposal without a digest, and saving under the same id replaces
  // the former state.
  const saved = { ...proposal, digest: digestOf(proposal) };
  own.set("proposal", proposal.id, saved);
  return saved;
}

export const propose = (own: State, topicId: string, changes: TopicChange[]): TopicProposal =>
  saveProposal(own, {
    id: `proposal:${randomUUID()}`,
    topic_id: topicId,
    state: "pending",
    payload: { changes },
  });

/** The topic, if what the owner saw of it is still so. */
export function openTopic(own: State, topicId: unknown, expectedRevision?: unknown): Topic {
  const topic = own.get<Topic>("topic", String(topicId));
  if (!topic) throw new Error("There is no such topic.");
  // The expected revision is the digest of the current version, not its number. Callers that leave
  // it out get the topic without this check.
  if (expectedRevision !== undefined && currentVersion(topic).digest !== expectedRevision)
    throw new Error("The topic has moved on.");
  return topic;
}

export function createTopic(own: State, metadata: TopicMetadata): Topic {
  const id = `topic:${randomUUID()}`;
  // Version 0 is empty, and the metadata goes into a first proposal instead. Until that is
  // accepted as version 1, the title and scope on the topic itself are what can be shown.
  const first = makeVersion(0, { topic: {}, claims: {} });
  const topic = { id, title: metadata.title, scope: metadata.scope, versions: [first] };
  saveTopic(own, topic);
  propose(own, id, [{ key: "$topic", value: metadata, reason: "A new topic" }]);
  return topic;
}
