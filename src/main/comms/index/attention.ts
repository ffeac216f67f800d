/*
 * Sorts messages, recordings and the owner's actions into four lanes and answers with the latest
 * entries of each, beside counts of what is unprocessed. The groups are loaded first, because both
 * item builders look up names in them. Messages pass through the lanes as bare ids, and their rows
 * are fetched after a lane has been sorted and cut; recordings and owner actions carry their
 * finished item along.
 */
import type { CommsMessageRow } from "@shared/comms/index-rows";
import { isString } from "@shared/util/guards";
import type { CommsDatabase } from "./comms-database";
import { byLatest, conversationId } from "./group-conversations";
import { type CommsGroup, groupsById } from "./groups";
import { countUnclassified, readCoverage } from "./index-status";
import { type CommsMemoRow, memoLane, readMemoRows } from "./memos";
import { type Lane, readMessageLanes } from "./message-lanes";
import { readMessageRows } from "./message-rows";
import { ownerActions } from "./owner-actions";
import { countTopicReviews } from "./reviews";
import { dayOf, workStanding } from "./work-standing";

const ACTION_LABELS = new Map([
  ["reply", "Reply"],
  ["decide", "Decide"],
  ["review_document", "Review document"],
  ["schedule", "Schedule"],
  ["reconcile_record", "Check record"],
  ["follow_up", "Follow up"],
]);

/** The first of these columns that is filled names the item. */
const TITLE_COLUMNS = ["display_title", "apple_title", "chat_name", "chat_id"];

const MAX_MEMOS = 10_000;
const MAX_GROUPS = 1_000;
/**
 * Reported beside the counted calls; nothing in this module holds a call back at these numbers.
 */
const ZIV_LIMITS = { hour_limit: 25, day_limit: 100 };

type Groups = Map<string, CommsGroup>;

/** What stands in a lane. Messages are read only once they are shown. */
type Entry = { at: string | null } & ({ messageId: string } | { item: object });

/**
 * Empty text counts as unfilled and a column the row lacks is skipped, so one list serves both
 * kinds of row. With display_title "" and chat_name "Team" the title is "Team".
 */
const titleOf = (row: object): string =>
  TITLE_COLUMNS.map((column) => (row as Record<string, unknown>)[column]).find(
    (text): text is string => isString(text) && text !== "",
  ) ?? "";

/** The part of an item that messages and recordings share. */
function commonFields(row: CommsMessageRow | CommsMemoRow, groups: Groups) {
  const title = titleOf(row);
  const { action, evidence, uncertain } = row.suggestion ?? {};
  // The row's own proposed action goes before the suggested one; an empty one falls through, since
  // || takes it for absent.
  const actionType = ("proposed_action" in row && row.proposed_action) || (action ?? null);
  // A group both confirmed and suggested is named once, and an id without a loaded group drops
  // out.
  const named = [...new Set([...row.groups, ...row.suggested_groups])].flatMap((id) => groups.get(id) ?? []);
  const namesOf = (isPerson: boolean) =>
    named.filter(({ kind }) => (kind === "person") === isPerson).map(({ name }) => name);
  // The type "reply" with the title "Lunch" reads "Reply · Lunch". A type without a label is shown
  // as it stands, and without a type the title stands alone.
  return {
    id: row.id,
    title,
    work_state: row.work_state,
    until_at: row.until_at,
    action_type: actionType,
    proposed_action: isString(actionType)
      ? `${ACTION_LABELS.get(actionType) ?? actionType} · ${title}`
      : title,
    evidence: evidence ?? [],
    uncertain: uncertain ?? false,
    people: namesOf(true),
    topics: namesOf(false),
  };
}

const messageItem = (row: CommsMessageRow, groups: Groups) => ({
  ...commonFields(row, groups),
  kind: "message",
  channel: row.channel,
  account: row.account,
  source_at: row.at,
  conversation_id: conversationId(row),
  text: row.text,
});

const memoItem = (row: CommsMemoRow, groups: Groups) => ({
  ...commonFields(row, groups),
  kind: "recording",
  channel: "voice_memo",
  account: null,
  source_at: row.recorded_at,
  conversation_id: null,
  text: row.transcript,
});

/** What the comms tool has asked of the judgment service lately. */
function zivUsage(db: CommsDatabase) {
  // The WHERE clause already keeps to the last day, so the CASE only has to pick out the last
  // hour. Three calls ten minutes ago and five calls two hours ago give hour 3 and day 8. A sum
  // over no rows is NULL, hence the coalesce.
  const calls = db.get<{ hour: number; day: number }>(
    `SELECT coalesce(sum(CASE WHEN julianday(at) >= julianday('now', '-1 hour') THEN calls END), 0) AS hour,
       coalesce(sum(calls), 0) AS day
     FROM ziv_call_budget WHERE julianday(at) >= julianday('now', '-1 day')`,
  );
  return { hour_calls: calls?.hour ?? 0, day_calls: calls?.day ?? 0, ...ZIV_LIMITS };
}

function readLanes(db: CommsDatabase, groups: Groups, now: Date): Record<Lane, Entry[]> {
  const today = dayOf(now);
  const lanes: Record<Lane, Entry[]> = { to_do: [], suggestions: [], later: [], done: [] };
  for (const { id, at, lane } of readMessageLanes(db, now)) lanes[lane].push({ at, messageId: id });
  for (const memo of readMemoRows(db, { limit: MAX_MEMOS })) {
    const lane = memoLane(memo, today);
    if (lane) lanes[lane].push({ at: memo.recorded_at, item: memoItem(memo, groups) });
  }
  for (const item of ownerActions(db)) {
    // The other standings share their name with a lane, so "undecided" is the one that needs
    // translating.
    const standing = workStanding(item, today);
    if (standing !== "dismissed")
      lanes[standing === "undecided" ? "to_do" : standing].push({ at: item.source_at, item });
  }
  return lanes;
}

/** Everything that may need the owner, sorted by what they have decided about it. */
export function readAttention(db: CommsDatabase, limit = 100, now = new Date()) {
  const groups = groupsById(db, MAX_GROUPS);
  const lanes = readLanes(db, groups, now);
  const laneReply = (entries: Entry[]) => {
    // The count is taken from the whole lane, not from what is shown: 120 entries with a limit of
    // 100 give count 120, up to 100 items and truncated true.
    const shown = entries.sort((a, b) => byLatest(a.at, b.at)).slice(0, limit);
    const messageIds = shown.flatMap((entry) => ("messageId" in entry ? entry.messageId : []));
    // Looking rows up by id keeps the lane's order, whatever order they are read in. An id without
    // a row yields no item.
    const messages = new Map(readMessageRows(db, messageIds).map((row) => [row.id, row]));
    const items = shown.flatMap((entry) => {
      if ("item" in entry) return entry.item;
      const row = messages.get(entry.messageId);
      return row ? messageItem(row, groups) : [];
    });
    return { count: entries.length, items, truncated: entries.length > limit };
  };
  return {
    schema_version: 2 as const,
    operation: "attention",
    lanes: {
      to_do: laneReply(lanes.to_do),
      suggestions: laneReply(lanes.suggestions),
      later: laneReply(lanes.later),
      done: laneReply(lanes.done),
    },
    processing: {
      unclassified: countUnclassified(db),
      usage: zivUsage(db),
      topic_reviews: countTopicReviews(db),
    },
    coverage: readCoverage(db),
  };
}
