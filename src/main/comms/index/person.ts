/*
 * Gathers what the index holds on one person into a single answer. The term is resolved to a
 * person, whose id then selects messages, recordings, calls and identities. Messages are grouped
 * into conversations, and all three kinds of item are tallied by topic to give the situations and
 * circles. Tallies and counts use the full lists; the limit cuts only what is returned.
 */
import { assignmentsOf, type Grouped, type Timed, timeOf } from "./assignments";
import { readCallRows } from "./calls";
import type { CommsDatabase } from "./comms-database";
import { groupConversations, NEWEST_SHOWN, withinChannel } from "./group-conversations";
import { readGroupMemos, readGroupMessages, resolvePerson } from "./group-items";
import { type CommsGroup, groupsById } from "./groups";
import { readCoverage } from "./index-status";
import { readMessageRows } from "./message-rows";

/**
 * The two counters bear the names of the association values, because the tally uses the
 * association itself as the key to increment.
 */
interface Involvement {
  id: string;
  name?: string | null;
  confirmed: number;
  suggested: number;
  latest_at: string;
}

/** How often each topic meets the person, in the order first met. */
function involvements(items: (Grouped & Timed)[], groups: Map<string, CommsGroup>) {
  const found = new Map<string, Involvement>();
  for (const item of items)
    for (const { id, association } of assignmentsOf(item)) {
      const group = groups.get(id);
      // Leaves out people, this one included. An id without a group passes the test and is kept
      // without a name.
      if (group?.kind === "person") continue;
      // The empty time sorts below any other text, so the first item with a time sets it.
      const known = found.get(id) ?? { id, name: group?.name, confirmed: 0, suggested: 0, latest_at: "" };
      found.set(id, known);
      known[association]++;
      if (timeOf(item) > known.latest_at) known.latest_at = timeOf(item);
    }
  return [...found.values()];
}

/** All that the index knows of one person, by id, name or alias. */
export function readPerson(db: CommsDatabase, term: string, limit = 500) {
  const groups = groupsById(db);
  const person = resolvePerson(groups.values(), term);
  const messages = readMessageRows(db, readGroupMessages(db, person));
  const recordings = readGroupMemos(db, person);
  const calls = readCallRows(db).filter(({ people }) => people.includes(person.id));
  const conversations = groupConversations(messages, withinChannel);
  // The order of the lists decides the order of topics: those met in messages come first, then
  // those new in recordings, then those new in calls.
  const involved = involvements([...messages, ...recordings, ...calls], groups);
  // Whatever is not a circle lands among the situations, also a topic whose group is not found.
  const isCircle = ({ id }: Involvement) => groups.get(id)?.kind === "circle";
  // The limit holds for each list by itself. With 620 calls and a limit of 500, calls has 500
  // entries, counts.calls is 620 and truncated.calls is true.
  return {
    schema_version: 2 as const,
    operation: "person",
    person,
    identities: db.all(
      "SELECT kind, value, verified_at FROM identities WHERE person_id = ? ORDER BY kind, value",
      person.id,
    ),
    situations: involved.filter((each) => !isCircle(each)),
    circles: involved.filter(isCircle),
    conversations: conversations.slice(0, limit).map((conversation) => ({
      ...conversation,
      total_items: conversation.items.length,
      items: conversation.items.slice(0, NEWEST_SHOWN),
    })),
    recordings: recordings.slice(0, limit),
    calls: calls.slice(0, limit),
    counts: {
      messages: messages.length,
      conversations: conversations.length,
      recordings: recordings.length,
      calls: calls.length,
    },
    truncated: {
      conversations: conversations.length > limit,
      recordings: recordings.length > limit,
      calls: calls.length > limit,
    },
    coverage: readCoverage(db),
  };
}
