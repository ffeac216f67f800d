/*
 * Carries proposals through review and creates new ones from messages. A review checks that
 * proposal and topic are unchanged, then stores the decision and, on acceptance, a new version of
 * the topic. Amending replaces the changes of an open proposal. The two functions that look for
 * evidence store a pending proposal and leave the topic itself as it is.
 */
import { randomUUID } from "node:crypto";
import type { Tool } from "../tool";
import {
  currentVersion,
  makeVersion,
  openTopic,
  propose,
  saveProposal,
  saveTopic,
  type TopicChange,
  type TopicClaim,
  type TopicMetadata,
  type TopicProposal,
  type TopicVersion,
} from "./store";
import { readUnassessed } from "./view";

type Values = Record<string, unknown>;

/** A proposal that is still open, if it and its topic are as the owner saw them. */
function openProposal({ own }: Tool, { proposal_id, expected_digest, expected_revision }: Values) {
  // A deferred proposal still counts as open and can be reviewed again. The digest covers the
  // whole proposal, so any change to its content or state makes the one the owner holds outdated.
  const proposal = own.get<TopicProposal>("proposal", String(proposal_id));
  const isOpen = proposal && proposal.state !== "accept" && proposal.state !== "reject";
  if (!isOpen || proposal.digest !== expected_digest) throw new Error("The proposal has moved on.");
  return { proposal, topic: openTopic(own, proposal.topic_id, expected_revision) };
}

function applyChanges({ payload, revision }: TopicVersion, changes: TopicChange[]): TopicVersion {
  // The claims are copied, so that adding to them leaves the former version untouched. A change to
  // $topic replaces the metadata as a whole, and one with the key of an existing claim replaces
  // that claim. Revision 4 gives revision 5.
  const next = { topic: payload.topic, claims: { ...payload.claims } };
  for (const { key, value } of changes) {
    if (key === "$topic") next.topic = value as TopicMetadata;
    else next.claims[key] = value as TopicClaim;
  }
  return makeVersion(revision + 1, next);
}

/** Ticked changes become the next version; the others wait in a proposal of their own. */
export function reviewProposal(tool: Tool, values: Values) {
  const { proposal, topic } = openProposal(tool, values);
  // The old digest is taken off, because saveProposal hashes what it is given and adds a new one.
  const { digest, ...former } = proposal;
  const { decision, selected, until_at } = values;
  if (decision === "defer")
    saveProposal(tool.own, { ...former, state: decision, until_at: String(until_at) });
  else if (decision === "reject") saveProposal(tool.own, { ...former, state: decision });
  else {
    const { changes } = proposal.payload;
    const isTicked = ({ key }: TopicChange) => (selected as string[]).includes(key);
    // Of three changes with two ticked, the accepted proposal and the new version hold those two,
    // and the third goes into a new pending proposal.
    const [ticked, left] = [changes.filter(isTicked), changes.filter((change) => !isTicked(change))];
    // This comes before the first save, so an unknown decision or an empty choice leaves
    // everything as it was.
    if (decision !== "accept" || ticked.length === 0) throw new Error("Nothing was chosen.");
    saveProposal(tool.own, { ...former, state: decision, payload: { changes: ticked } });
    const version = applyChanges(currentVersion(topic), ticked);
    // The metadata of a version may be empty, for instance when claims are accepted before the
    // topic itself. The present title and scope then stay.
    const { title = topic.title, scope = topic.scope } = version.payload.topic;
    saveTopic(tool.own, { ...topic, title, scope, versions: [...topic.versions, version] });
    if (left.length > 0) propose(tool.own, topic.id, left);
  }
  return { proposal_id: proposal.id };
}

export function amendProposal(tool: Tool, values: Values) {
  const { digest, ...former } = openProposal(tool, values).proposal;
  // The id and state stay, but the digest changes, so the owner needs the new one for the next
  // review.
  saveProposal(tool.own, { ...former, payload: { changes: values.changes as TopicChange[] } });
  return { proposal_id: former.id };
}

/** A claim for each message that none rests on yet. */
export function prepareEvidence(tool: Tool, { topic_id, expected_revision }: Values) {
  const topic = openTopic(tool.own, topic_id, expected_revision);
  // The message text serves as claim and quote alike, and its hash is kept as the revision the
  // claim rests on. A text with a question mark becomes a question, any other a fact.
  const changes = readUnassessed(tool, topic).map((row) => {
    const quote = row.text ?? "";
    return {
      key: `claim:${randomUUID()}`,
      value: {
        text: quote,
        kind: quote.includes("?") ? "question" : "fact",
        status: "open",
        basis: "source",
        evidence: [{ quote, source_id: row.id, revision: row.hash }],
      },
      reason: "New linked evidence",
      evidence: [{ quote }],
      quote,
    };
  });
  // Without new messages no proposal is stored, and the reply has no proposal id.
  return changes.length > 0 ? { proposal_id: propose(tool.own, topic.id, changes).id } : {};
}

/** Proposes the newest message that the topic doesn't have. */
export function discoverSources(tool: Tool, { topic_id, expected_revision }: Values) {
  const topic = openTopic(tool.own, topic_id, expected_revision);
  const metadata = currentVersion(topic).payload.topic as TopicMetadata;
  // The known ids are passed as one JSON array that json_each turns into rows, so a single
  // parameter serves any number of sources. Taking the first row of the sorted result gives the
  // newest message.
  const found = tool.reads.get<{ id: string; text: string }>(
    `SELECT id, text FROM messages WHERE content_scope <> 'source_deleted' AND text <> ''
       AND id NOT IN (SELECT value FROM json_each(?)) ORDER BY at DESC`,
    JSON.stringify(metadata.sources),
  );
  if (!found) return {};
  // The full metadata is repeated with the new id added, because accepting a $topic change
  // replaces the old metadata.
  const value = { ...metadata, sources: [...metadata.sources, found.id] };
  const change = { key: "$topic", value, reason: "A possible link", evidence: [{ quote: found.text }] };
  return { proposal_id: propose(tool.own, topic.id, [change]).id };
}
