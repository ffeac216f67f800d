/*
 * Builds the overview of open work, with a card for each topic that has some. Messages in an open
 * lane and recordings that need the owner go through `assign`, which files each under its topics
 * in `buckets`; `makeCard` then sorts and counts each bucket, and `byImportance` orders the cards.
 * The groups are read once and serve for memberships, people and names alike.
 */
import type { CommsConversation, CommsMessageRow } from "@shared/comms/index-rows";
import { type Association, memberships, peopleAmong, timeOf } from "./assignments";
import type { CommsDatabase } from "./comms-database";
import { byLatest, groupConversations, withinChannel } from "./group-conversations";
import { type CommsGroup, groupsById } from "./groups";
import { readIdentities } from "./identities";
import { coverageOf, readIndexStatus } from "./index-status";
import { type CommsMemoRow, readMemoFocus } from "./memos";
import { readMessageLanes } from "./message-lanes";
import { readMessageRows } from "./message-rows";
import { identityKey } from "./sender-contact";
import { isTakenOn } from "./work-standing";

/**
 * Serves as bucket id, association and kind for work that belongs to no topic.
 */
const UNASSIGNED = "unassigned";

interface Assigned {
  assignment_state: Association | typeof UNASSIGNED;
}

type Work = (CommsMessageRow | CommsMemoRow) & Assigned;

interface FocusCard {
  id: string;
  name: string;
  kind: string;
  pending_count: number;
  confirmed_count: number;
  suggested_count: number;
  confirmed_work_count: number;
  latest_at: string;
  people: string[];
  conversations: CommsConversation<CommsMessageRow & Assigned>[];
  recordings: (CommsMemoRow & Assigned)[];
}

/**
 * What gathers for one topic while rows are assigned; `people` holds group ids, which become names
 * in `makeCard`.
 */
interface Bucket {
  messages: (CommsMessageRow & Assigned)[];
  recordings: (CommsMemoRow & Assigned)[];
  people: Set<string>;
}

/**
 * A time that can't be parsed gives NaN, which becomes 0 and so sorts as the oldest. Times within
 * one second count as equal.
 */
const secondsOf = (time: string): number => Math.floor(Date.parse(time) / 1000) || 0;

/** What the owner took on first, then what surely belongs here, then the newest. */
function byWork(a: Work, b: Work): number {
  // Each difference of 0 falls through to the next test. If only `a` is taken on, 0 - 1 = -1 puts
  // it first, however old it is.
  return (
    Number(isTakenOn(b)) - Number(isTakenOn(a)) ||
    Number(b.assignment_state === "confirmed") - Number(a.assignment_state === "confirmed") ||
    secondsOf(timeOf(b)) - secondsOf(timeOf(a))
  );
}

function makeCard(id: string, bucket: Bucket, groups: Map<string, CommsGroup>): FocusCard {
  const group = groups.get(id);
  // Sorts the bucket's own array in place. The grouping below keeps this order within each
  // conversation, though the conversations themselves go by their latest message.
  const messages = bucket.messages.sort(byWork);
  const recordings = bucket.recordings.sort(byWork);
  const work: Work[] = [...messages, ...recordings];
  // Counts rows, whereas `pending_count` counts distinct ids.
  const count = (test: (row: Work) => boolean) => work.filter(test).length;
  return {
    id,
    name: group ? (group.name ?? "") : "Unassigned",
    kind: group?.kind ?? UNASSIGNED,
    pending_count: new Set(work.map((row) => row.id)).size,
    confirmed_count: count(({ assignment_state }) => assignment_state === "confirmed"),
    suggested_count: count(({ assignment_state }) => assignment_state === "suggested"),
    confirmed_work_count: count(isTakenOn),
    latest_at: work.map(timeOf).sort(byLatest)[0] ?? "",
    people: [...bucket.people].sort().flatMap((person) => groups.get(person)?.name || []),
    conversations: groupConversations(messages, withinChannel),
    recordings,
  };
}

function byImportance(a: FocusCard, b: FocusCard): number {
  // Names decide only between cards with equal work and the same latest second; without that last
  // test such cards would stay in the order their buckets were made.
  return (
    b.confirmed_work_count - a.confirmed_work_count ||
    secondsOf(b.latest_at) - secondsOf(a.latest_at) ||
    (a.name < b.name ? -1 : Number(a.name > b.name))
  );
}

/** The open work by topic: one card for each. */
export function readFocus(db: CommsDatabase, limit = 500, now = new Date()) {
  const groups = groupsById(db);
  const peopleOf = readIdentities(db);
  // The lanes come newest first and the filter keeps that order, so the slice below takes the
  // newest open messages.
  const open = readMessageLanes(db, now).filter(({ lane }) => lane === "to_do" || lane === "suggestions");
  const buckets = new Map<string, Bucket>();

  function assign<Row extends CommsMessageRow | CommsMemoRow>(
    row: Row,
    people: string[],
    list: (bucket: Bucket) => (Row & Assigned)[],
  ): void {
    // Work with several topics is filed under each, so the counts of the cards can add up to more
    // than the work there is.
    const topics: { id: string; association: Assigned["assignment_state"] }[] = memberships(groups, row);
    if (topics.length === 0) topics.push({ id: UNASSIGNED, association: UNASSIGNED });
    for (const { id, association } of topics) {
      const bucket = buckets.get(id) ?? { messages: [], recordings: [], people: new Set() };
      buckets.set(id, bucket);
      // Each bucket gets its own copy, because the same row can be confirmed for one topic and
      // suggested for another.
      list(bucket).push({ ...row, assignment_state: association });
      for (const person of people) bucket.people.add(person);
    }
  }

  const messages = readMessageRows(
    db,
    open.slice(0, limit).map(({ id }) => id),
  );
  for (const row of messages) {
    // People come from the row's groups and from its sender's address; the bucket's set drops
    // those found both ways.
    const people = [...peopleAmong(groups, row), ...peopleOf(identityKey(row))];
    assign(row, people, (bucket) => bucket.messages);
  }
  // Recordings have a limit of their own, apart from that of the messages.
  for (const row of readMemoFocus(db, limit, now))
    assign(row, peopleAmong(groups, row), (bucket) => bucket.recordings);

  const status = readIndexStatus(db);
  return {
    schema_version: 2 as const,
    operation: "grouped_focus",
    groups: [...buckets].map(([id, bucket]) => makeCard(id, bucket, groups)).sort(byImportance),
    unclassified: status.unclassified,
    pending_reviews: status.pending_reviews,
    legacy_proposals: status.legacy_proposals,
    truncated: open.length > limit,
    coverage: coverageOf(status),
    source_count: Object.values(status.messages).reduce((sum, count) => sum + count, 0),
    recording_count: status.voice_memos.indexed,
    call_count: status.calls.indexed,
  };
}
