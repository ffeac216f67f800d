/*
 * Builds the view of one topic: its version, sources, proposals, briefs and history. showTopic
 * picks the version that held at an optional cutoff, reads that version's messages from the index
 * and compares them with the evidence of its claims. Message hashes serve as revisions throughout,
 * so a changed message shows up as a hash that no longer matches.
 */
import { readMessageRows } from "@main/comms/index/message-rows";
import type { CommsMessageRow } from "@shared/comms/index-rows";
import type { Tool } from "../tool";
import { currentVersion, openTopic, readProposals, type Topic, type TopicVersion } from "./store";

/** The topic's messages as they are now; those that are gone are left out. */
export function readSources({ reads }: Tool, { payload }: TopicVersion): CommsMessageRow[] {
  return readMessageRows(reads, payload.topic.sources ?? []).filter(
    ({ content_scope }) => content_scope !== "source_deleted",
  );
}

export const sourceVersions = (sources: CommsMessageRow[]): Record<string, string> =>
  Object.fromEntries(sources.map(({ id, hash }) => [id, hash]));

/** Sources that no accepted claim rests on. */
export function readUnassessed(tool: Tool, topic: Topic): CommsMessageRow[] {
  // Only claims in the current version count; a source cited in a proposal alone still comes back
  // as unassessed.
  const version = currentVersion(topic);
  const cited = Object.values(version.payload.claims).flatMap(({ evidence = [] }) =>
    evidence.map(({ source_id }) => source_id),
  );
  return readSources(tool, version).filter(({ id }) => !cited.includes(id));
}

const describeSource = (row: CommsMessageRow, cutoff?: string) => ({
  source_id: row.id,
  revision: row.hash,
  account: row.account,
  observed_at: row.at,
  availability: "available",
  later_acquired: cutoff !== undefined && row.at > cutoff,
  payload: {
    chat_name: row.chat_name,
    text: row.text,
    chat_id: row.chat_id,
    channel: row.channel,
  },
});

export interface BriefEdition {
  id: string;
  cutoff: string;
  policy: string;
  top: { id: string; topic_id: string; text: string; reason: string }[];
}

/** The topic as it is, or as it was at the cutoff: then without what came later, unless it is asked for in retrospect. */
export function showTopic(tool: Tool, id: unknown, cutoff?: string, mode = "recorded") {
  const topic = openTopic(tool.own, id);
  // Times are compared as strings, so the cutoff is first brought to UTC in ISO form: 12:00+02:00
  // becomes 10:00:00.000Z. A cutoff that is no date throws here, and an empty one counts as none.
  const until = cutoff && new Date(cutoff).toISOString();
  const accepted = topic.versions.filter(({ at }) => !until || at <= until);
  // With a cutoff before the first version nothing was accepted yet. The first version then lends
  // its outer fields, with an empty topic and no claims, so there are no sources to read either.
  const version = accepted.at(-1) ?? { ...topic.versions[0]!, payload: { topic: {}, claims: {} } };
  // Kept apart from the filtered list below, because the count of missing sources needs it: five
  // listed and four still readable gives 1, whatever the cutoff hides.
  const current = readSources(tool, version);
  // In retrospective mode messages after the cutoff stay in, and describeSource marks them as
  // later_acquired.
  const sources = current.filter(({ at }) => !until || mode === "retrospective" || at <= until);
  const versions = sourceVersions(current);
  // A claim gets a warning when one of its sources has another hash now. A source that is gone has
  // no entry in versions, so it counts as changed too.
  const changed = Object.entries(version.payload.claims).filter(([, { evidence = [] }]) =>
    evidence.some(({ source_id, revision }) => versions[source_id] !== revision),
  );
  return {
    topic: version,
    proposals: readProposals(tool.own, topic.id),
    source_versions: versions,
    ...(until && { cutoff: until }),
    warnings: changed.map(([claim_id]) => ({ claim_id })),
    unassessed: readUnassessed(tool, topic).map(({ id, text }) => ({ source_id: id, text })),
    briefs: tool.own
      .all<BriefEdition>("brief")
      .filter(({ top }) => top.some(({ topic_id }) => topic_id === topic.id)),
    history: accepted.filter(({ revision }) => revision > 0),
    coverage: {
      missing_sources: (version.payload.topic.sources ?? []).length - current.length,
      first_observation_unknown: 0,
    },
    sources: sources.map((row) => describeSource(row, until)),
  };
}
