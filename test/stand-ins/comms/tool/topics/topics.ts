/*
 * Answers requests about the user's topics with data from the tool's own records and from the
 * message index. A request enters through answerTopic, which validates it, picks the handler that
 * OPERATIONS holds for its `op` and wraps the result in an envelope. Handlers share one signature,
 * the tool and the raw request values, so each picks out the fields it needs. Listing, seeding,
 * searching and creating are done here; briefs, feedback, reviews and the full view come from the
 * neighbouring modules.
 */
import { readGroups } from "@main/comms/index/groups";
import { readSearch } from "@main/comms/index/search";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { type TopicOp, type TopicScope, validateTopicRequest } from "@shared/comms/topic-request";
import { writeOnce } from "../../../hosted/idempotency";
import type { Tool } from "../tool";
import { writeBrief } from "./brief";
import {
  listRecordings,
  proposeChanges,
  saveAudio,
  saveFeedback,
  suggestCorrections,
  transcribe,
} from "./feedback";
import { amendProposal, discoverSources, prepareEvidence, reviewProposal } from "./reviews";
import { createTopic, currentVersion, readTopics, type TopicMetadata } from "./store";
import { type BriefEdition, showTopic } from "./view";

type Values = Record<string, unknown>;

const isIn = (scope: unknown) => (item: { scope: TopicScope }) => scope === "all" || item.scope === scope;

/** The topics, and the groups of the index that could become one. */
function listTopics({ own, reads }: Tool, { scope = "all" }: Values) {
  const topics = readTopics(own);
  // A topic made from a group keeps the group's id in authority_ref. Collecting those ids takes
  // such groups off the seeds below, so a group isn't offered again once it is a topic.
  const taken = topics.map((topic) => currentVersion(topic).payload.topic.authority_ref?.id);
  // Seeds count as "personal", so a request for a scope other than that or "all" gets none of
  // them. Revision 0 marks that nothing has been stored yet.
  const seeds = readGroups(reads)
    .filter(({ id, kind }) => kind !== "person" && !taken.includes(id))
    .map(({ id, name }) => ({
      id,
      title: name,
      scope: "personal" as const,
      revision: 0,
      existing_group: true,
    }));
  const listed = topics.map((topic) => ({
    id: topic.id,
    title: topic.title,
    scope: topic.scope,
    revision: currentVersion(topic).revision,
    existing_group: false,
  }));
  return [...listed, ...seeds].filter(isIn(scope));
}

function seedOf({ reads }: Tool, { group_id }: Values) {
  const group = readGroups(reads).find(({ id }) => id === group_id);
  if (!group) throw new Error("There is no such group.");
  const links = reads.all<{ message_id: string }>(
    "SELECT message_id FROM links WHERE group_id = ?",
    group_id,
  );
  // This has the fields that create takes. The authority_ref is what later lets listTopics see
  // that the group is taken.
  return {
    title: group.name,
    scope: "personal",
    sources: links.map(({ message_id }) => message_id),
    authority_ref: { system: "comms", id: group_id },
  };
}

const searchSources = ({ reads }: Tool, { query = "" }: Values) =>
  readSearch(reads, String(query)).items.map(({ id, chat_name, account, at, text }) => ({
    source_id: id,
    title: chat_name,
    account,
    source_at: at,
    text,
  }));

function create({ own }: Tool, { title, scope, sources = [], authority_ref }: Values) {
  if (!String(title).trim()) throw new Error("A topic needs a name.");
  // The authority_ref key is left out when it wasn't given, instead of being stored as undefined.
  const metadata = { title, scope, sources, ...(authority_ref !== undefined && { authority_ref }) };
  return { topic_id: createTopic(own, metadata as TopicMetadata).id };
}

const OPERATIONS: Record<TopicOp | "observe_reader", (tool: Tool, values: Values) => unknown> = {
  list: listTopics,
  group_seed: seedOf,
  show: (tool, { topic_id, cutoff, mode }) =>
    showTopic(tool, topic_id, cutoff as string | undefined, mode as string | undefined),
  editions: ({ own }) => own.all<BriefEdition>("brief"),
  sources: searchSources,
  recordings: listRecordings,
  import_records: () => ({ imported: 0 }),
  create,
  propose: proposeChanges,
  amend: amendProposal,
  review: reviewProposal,
  feedback: saveFeedback,
  suggest: suggestCorrections,
  discover: discoverSources,
  prepare: prepareEvidence,
  brief: (tool, { scope }) => writeBrief(tool, scope),
  audio: saveAudio,
  transcribe,
  evaluate: () => ({}),
  /** The mail itself is in the request, which is kept with the reply. */
  observe_reader: () => ({}),
};

/** One request about the user's topics. The same `request_id` has the first reply again. */
export function answerTopic(tool: Tool, request: Values): CommsEnvelope {
  const op = request.op as keyof typeof OPERATIONS;
  // observe_reader is not a TopicOp, so it skips the shared validation that the other operations
  // go through.
  if (op !== "observe_reader") validateTopicRequest(request);
  // Wrapped in a function so that writeOnce can decide whether the operation runs at all. Without
  // a request_id it runs on each call.
  const carryOut = () => OPERATIONS[op](tool, request);
  const { request_id } = request;
  const data =
    request_id === undefined ? carryOut() : writeOnce(tool.own, String(request_id), request, carryOut);
  return { schema_version: 1, operation: `topic_${op}`, data };
}
