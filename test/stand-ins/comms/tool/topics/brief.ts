/*
 * Builds a brief from the topics of one scope. Pending proposals and the claims of the current
 * versions become candidates, and the first few selected ones form the top. The edition is stored
 * under a new id, while candidates and coverage go into the reply alone.
 */
import { randomUUID } from "node:crypto";
import { ago, DAY, HOUR } from "../../index/times";
import type { Tool } from "../tool";
import { currentVersion, readProposals, readTopics, type Topic } from "./store";
import { type BriefEdition, showTopic } from "./view";

const POLICY = "topic-brief/1";
const MAX_TOP = 3;

function readItems({ own }: Tool, topic: Topic) {
  const common = { topic_id: topic.id, title: topic.title };
  // Deferred proposals are left out, since their state is no longer pending.
  const proposed = readProposals(own, topic.id)
    .filter(({ state }) => state === "pending")
    .map(({ id, payload }) => ({
      ...common,
      id,
      section: "review",
      text: `${payload.changes.length} proposed changes`,
      reason: "unreviewed_potentially_important",
      due_at: null,
      selected: true,
    }));
  const claims = Object.entries(currentVersion(topic).payload.claims).map(([id, claim]) => {
    const isOpen = claim.status === "open";
    // True for a due date more than seven days ahead. An open claim due in five days is selected;
    // one due in twenty keeps the section act but isn't selected.
    const isLate = claim.due_at !== undefined && claim.due_at > ago(-7 * DAY);
    return {
      ...common,
      id,
      section: isOpen ? "act" : "later",
      text: claim.text,
      reason: isLate
        ? "outside_seven_day_window"
        : isOpen
          ? "explicit_unresolved_request"
          : "no_current_action",
      due_at: claim.due_at ?? null,
      selected: isOpen && !isLate,
    };
  });
  return [...proposed, ...claims];
}

/** What matters in the topics of a scope; each edition is kept. */
export function writeBrief(tool: Tool, scope: unknown) {
  const topics = readTopics(tool.own).filter((topic) => scope === "all" || topic.scope === scope);
  const candidates = topics.flatMap((topic) => readItems(tool, topic));
  // Nothing is ranked: topics keep their order, and within a topic proposals come before claims.
  // With five selected items, three reach the top and remaining is 2.
  const selected = candidates.filter((item) => item.selected);
  const edition = {
    id: `brief:${randomUUID()}`,
    cutoff: ago(0),
    policy: POLICY,
    top: selected.slice(0, MAX_TOP),
  } satisfies BriefEdition;
  tool.own.set("brief", edition.id, edition);
  return {
    ...edition,
    candidates,
    remaining: selected.length - edition.top.length,
    context_coverage: { state: "current", observed_at: ago(HOUR) },
    coverage: topics.map(({ id }) => ({ topic_id: id, ...showTopic(tool, id).coverage })),
  };
}
