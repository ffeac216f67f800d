/*
 * Gathers what surrounds one group: its messages, recordings and calls, the people and groups
 * these lead to, and the decisions, open work and evidence found in them. The term is resolved to
 * a subject first, since the later reads depend on its id. The items are then cut to the limit,
 * and what is derived from them, such as related groups and evidence, rests on the items that
 * remain.
 */
import { isString } from "@shared/util/guards";
import { assignmentsOf, type Grouped, peopleAmong } from "./assignments";
import { readCallRows } from "./calls";
import type { CommsDatabase } from "./comms-database";
import { callEvidence, decisionOf, memoEvidence, messageEvidence, openWorkOf } from "./context-evidence";
import { groupConversations, withinChannel } from "./group-conversations";
import { readGroupMemos, readGroupMessages, resolveGroup } from "./group-items";
import { type CommsGroup, groupsById } from "./groups";
import { readIdentities } from "./identities";
import { countUnclassified, readCoverage } from "./index-status";
import { readMessageRows } from "./message-rows";
import { identityKey } from "./sender-contact";

const textOf = (value: unknown): string => (isString(value) ? value : "");

function readReferences(db: CommsDatabase, subject: string) {
  return db
    .all<Record<"kind" | "reference" | "linked_at", unknown>>(
      "SELECT kind, reference, linked_at FROM context_refs WHERE group_id = ? ORDER BY linked_at DESC",
      subject,
    )
    .map(({ kind, reference, linked_at }) => ({
      kind: textOf(kind),
      reference: textOf(reference),
      linked_at,
      status: "unavailable",
    }));
}

const readDocuments = (db: CommsDatabase, messageIds: string[]) =>
  db.all(
    `SELECT id, name, source_ref, sha256, page_count, extracted_at FROM documents
     WHERE source_kind = 'gmail' AND source_ref IN (SELECT value FROM json_each(?)) ORDER BY extracted_at DESC`,
    JSON.stringify(messageIds),
  );

const readMembers = (db: CommsDatabase, circle: string): string[] =>
  db
    .all<{ person_id: string }>("SELECT person_id FROM circle_members WHERE group_id = ?", circle)
    .map(({ person_id }) => person_id);

/** The other groups of the subject's items, by id. Those confirmed for any of them count as confirmed. */
function relatedGroups(items: Grouped[], subject: string, groups: Map<string, CommsGroup>) {
  const found = items.flatMap(assignmentsOf).filter(({ id }) => id !== subject);
  // A group suggested by three messages and confirmed by one recording comes out as "confirmed".
  const confirmed = new Set(found.flatMap(({ id, association }) => (association === "confirmed" ? id : [])));
  // The Set lists a group once however many items share it, and sorting by id gives a stable
  // order. The kind stays outside the shown part, because the reply sorts groups by it without
  // repeating it.
  return [...new Set(found.map(({ id }) => id))].sort().flatMap((id) => {
    const group = groups.get(id);
    const association_state = confirmed.has(id) ? "confirmed" : "suggested";
    return group ? { kind: group.kind, shown: { id, name: group.name, association_state } } : [];
  });
}

/** All that the index knows around one group, by id, name or alias. */
export function readContext(db: CommsDatabase, term: string, limit = 100) {
  const groups = groupsById(db);
  const subject = resolveGroup(groups.values(), term);
  const peopleOf = readIdentities(db);
  // The limit holds for messages, recordings and calls separately, so the default of 100 allows up
  // to 300 items.
  const messageIds = readGroupMessages(db, subject).slice(0, limit);
  const messages = readMessageRows(db, messageIds);
  const recordings = readGroupMemos(db, subject).slice(0, limit);
  // A call belongs here through a link or because the subject took part; callEvidence tells the
  // two apart. Calls arrive newest first, so the cut keeps the latest.
  const calls = readCallRows(db)
    .filter((call) => call.groups.includes(subject.id) || call.people.includes(subject.id))
    .slice(0, limit);

  const related = relatedGroups([...messages, ...recordings, ...calls], subject.id, groups);
  // Membership is looked up for circles alone; for other kinds the list stays empty.
  const members = subject.kind === "circle" ? readMembers(db, subject.id) : [];
  // People come from circle membership, from groups confirmed or suggested on items, from the
  // identities of senders and from call participants. The Set keeps someone found in several ways
  // from being listed twice.
  const people = new Set([
    ...members,
    ...[...messages, ...recordings].flatMap((row) => peopleAmong(groups, row)),
    ...messages.flatMap((row) => peopleOf(identityKey(row))),
    ...calls.flatMap((call) => call.people),
  ]);
  // Sorted by id and not by name; an id without a group is left out.
  const named = (ids: Iterable<string>) =>
    [...ids].sort().flatMap((id) => {
      const group = groups.get(id);
      return group ? { id, name: group.name } : [];
    });
  // Calls are absent here because they carry neither a suggestion nor a work state to draw on.
  const open = [...messages, ...recordings].map((row) => openWorkOf(row, subject.id));

  // Related groups that are neither circles nor people are listed as projects, whatever their
  // kind. Among the uncertainties, suggested_links and missing_evidence count the messages within
  // the limit, while the unclassified count isn't narrowed to the subject.
  return {
    schema_version: 2 as const,
    operation: "context",
    subject,
    people: named(people),
    members: named(members),
    circles: related.flatMap(({ kind, shown }) => (kind === "circle" ? shown : [])),
    projects: related.flatMap(({ kind, shown }) => (kind === "circle" || kind === "person" ? [] : shown)),
    decisions: messages.flatMap((row) => decisionOf(db, row, subject.id)),
    pending_decisions: open.flatMap(({ decisions }) => decisions),
    unresolved_commitments: open.flatMap(({ commitments }) => commitments),
    conversations: groupConversations(messages, withinChannel),
    recordings,
    calls,
    references: readReferences(db, subject.id),
    documents: readDocuments(db, messageIds),
    evidence: [
      ...messages.flatMap((row) => messageEvidence(db, row, subject.id)),
      ...recordings.map((row) => memoEvidence(row, subject.id)),
      ...calls.map((row) => callEvidence(row, subject.id)),
    ],
    uncertainty: {
      suggested_links: messages.filter(({ suggested_groups }) => suggested_groups.includes(subject.id))
        .length,
      unclassified: countUnclassified(db),
      missing_evidence: messages.filter(({ suggestion }) => !suggestion?.evidence).length,
    },
    coverage: readCoverage(db),
  };
}
