import { messageId } from "./index/messages";
import { run } from "./tool/run";
import type { TopicProposal, TopicVersion } from "./tool/topics/store";

interface View {
  topic: TopicVersion;
  proposals: TopicProposal[];
}

/** A topic with one accepted claim, and others that wait for a review. */
export function addSampleTopic(indexPath: string): void {
  const ask = <Data>(request: object) =>
    run(["topics", "--json"], JSON.stringify(request), indexPath).data as Data;
  const change = <Data>(op: string, values: object) =>
    ask<Data>({ op, request_id: crypto.randomUUID(), ...values });

  const { topic_id } = change<{ topic_id: string }>("create", {
    title: "Lisbon in spring",
    scope: "personal",
    sources: ["m1", "m4", "m5"].map(messageId),
    authority_ref: { system: "comms", id: "trip:lisbon" },
  });
  const acceptFirst = () => {
    const { topic, proposals } = ask<View>({ op: "show", topic_id });
    const { id, digest, payload } = proposals.at(-1)!;
    change("review", {
      proposal_id: id,
      expected_digest: digest,
      expected_revision: topic.digest,
      decision: "accept",
      selected: [payload.changes[0]!.key],
    });
  };
  acceptFirst();
  change("prepare", { topic_id, expected_revision: ask<View>({ op: "show", topic_id }).topic.digest });
  acceptFirst();
}
