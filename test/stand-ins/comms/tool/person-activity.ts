/*
 * Answers three commands about one person: the chats shared with them, a summary per day, and the
 * single events. Messages from the index, calls and recordings are brought into one common shape,
 * so that a single filter for period, channel, feed and day fits them alike. The filtered list is
 * then grouped by chat, counted by day or cut into pages. Nothing is written here. The messages
 * have to stay newest first up to the grouping, because a chat's summary takes its first message
 * as the latest.
 */
import { readCallRows } from "@main/comms/index/calls";
import { readIdentities } from "@main/comms/index/identities";
import { readCoverage } from "@main/comms/index/index-status";
import { readMemoRows } from "@main/comms/index/memos";
import { readMessageRows } from "@main/comms/index/message-rows";
import { identityKey } from "@main/comms/index/sender-contact";
import type { CommsMessageRow } from "@shared/comms/index-rows";
import { DAY } from "../index/times";
import type { Commands, Fields, Tool } from "./tool";

/** One thing that happened between the owner and a person. */
interface Activity {
  id: string;
  channel: string;
  kind: "message" | "call" | "recording";
  feed_id: string;
  feed_name: string;
  at: string;
  direction: string;
  association: "confirmed" | "suggested";
  person_role: "sent_by" | "in_chat_with" | "associated";
  attachments: unknown[];
  url: string | null;
  duration_seconds?: number | null;
}

/**
 * Keeps the index row beside the common fields, because describeFeed needs the account, sender and
 * text from it.
 */
interface Message extends Activity {
  row: CommsMessageRow;
}

/**
 * The account is part of the id, so the same chat id under two accounts gives two feeds.
 */
const feedOf = ({ account, chat_id }: CommsMessageRow) => `${account}:${chat_id}`;

/** All messages of the chats that the person writes in or is linked to. */
export function readPersonMessages({ reads }: Tool, personId: string): Message[] {
  const peopleOf = readIdentities(reads);
  // Messages deleted at their source are left out here, so no later count or preview includes
  // them.
  const ids = reads
    .all<{ id: string }>("SELECT id FROM messages WHERE content_scope <> 'source_deleted' ORDER BY at DESC")
    .map(({ id }) => id);
  const rows = readMessageRows(reads, ids);
  // A message from the owner doesn't count as written by the person, even if its identity key
  // leads to them.
  const wrote = (row: CommsMessageRow) => !row.from_me && peopleOf(identityKey(row)).includes(personId);
  const isLinked = (row: CommsMessageRow) => row.groups.includes(personId);
  // This needs a pass of its own, because one message that the person wrote or is linked to brings
  // in the whole chat. Take a chat with a message from the person, one from the owner and one from
  // somebody else: three come back, the first as confirmed and sent_by, the others as suggested
  // and in_chat_with, unless their groups name the person.
  const feeds = new Set(rows.filter((row) => wrote(row) || isLinked(row)).map(feedOf));
  return rows
    .filter((row) => feeds.has(feedOf(row)))
    .map((row) => ({
      row,
      id: row.id,
      channel: row.channel,
      kind: "message",
      feed_id: feedOf(row),
      feed_name: row.chat_name ?? row.chat_id,
      at: row.at,
      direction: row.from_me ? "outgoing" : "incoming",
      association: wrote(row) || isLinked(row) ? "confirmed" : "suggested",
      person_role: wrote(row) ? "sent_by" : "in_chat_with",
      attachments: row.attachments,
      url: row.url,
    }));
}

/**
 * Calls match by the people on them and recordings by their groups. Such a match is direct, so
 * both count as confirmed and never add to the suggested totals.
 */
function readCallsAndRecordings({ reads }: Tool, personId: string): Activity[] {
  const common = {
    feed_id: "",
    association: "confirmed" as const,
    person_role: "associated" as const,
    attachments: [],
    url: null,
  };
  // A call from the source whatsapp gets the channel whatsapp_call and one from another source
  // gets phone. The channel filter has to use these names to find calls.
  const calls = readCallRows(reads)
    .filter(({ people }) => people.includes(personId))
    .map(({ id, source, at, direction, duration_seconds }) => ({
      ...common,
      id,
      channel: source === "whatsapp" ? "whatsapp_call" : "phone",
      kind: "call" as const,
      feed_name: "Call",
      at,
      direction: direction ?? "",
      duration_seconds,
    }));
  const recordings = readMemoRows(reads)
    .filter(({ groups }) => groups.includes(personId))
    .map(({ id, recorded_at, apple_title }) => ({
      ...common,
      id,
      channel: "voice_memo",
      kind: "recording" as const,
      feed_name: apple_title ?? "",
      at: recorded_at,
      direction: "",
    }));
  return [...calls, ...recordings];
}

/**
 * The en-CA locale writes a short date as year-month-day, so the result can be compared with the
 * requested day and serve as a summary's date. The zone matters: 23:30 in UTC already falls on the
 * next day in Europe/Berlin.
 */
const dayIn = (tz = "UTC") => {
  const format = new Intl.DateTimeFormat("en-CA", { timeZone: tz, dateStyle: "short" });
  return (at: string) => format.format(new Date(at));
};

/**
 * Gives the hour as two digits on a 24-hour clock: 09:40 becomes 09 and 14:05 becomes 14.
 */
const hourIn = (tz = "UTC") => {
  const format = new Intl.DateTimeFormat("en-GB", { timeZone: tz, hour: "2-digit" });
  return (at: string) => format.format(new Date(at));
};

/** Whether something lies in the period and on the channel, feed and day that were asked for. */
function isWanted({ days, end, tz, channel, feed, day }: Fields) {
  // Without an end the period closes now. The moment is taken once, when the filter is made, so a
  // whole list is measured against the same limit.
  const until = end ? Date.parse(end) : Date.now();
  const dayOf = dayIn(tz);
  return (activity: Activity) => {
    // The end belongs to the period and its start doesn't: with 7 days, something exactly seven
    // days before the end is dropped. A time that can't be parsed becomes NaN, fails the
    // comparison and is dropped too.
    const at = Date.parse(activity.at);
    return (
      at <= until &&
      at > until - Number(days) * DAY &&
      (!channel || activity.channel === channel) &&
      (!feed || activity.feed_id === feed) &&
      (!day || dayOf(activity.at) === day)
    );
  };
}

/** The cursor is the place in the list. */
export function pageOf<Item>(items: Item[], { cursor, limit }: Fields) {
  // With 35 items, cursor 20 and limit 10 this gives items 20 to 29 and the next cursor 30. From
  // there the end is 40, past the list, so the cursor is null and the caller stops. A list that
  // ends exactly at the limit gives null as well.
  const start = Number(cursor ?? 0);
  const end = start + Number(limit);
  return { items: items.slice(start, end), next_cursor: end < items.length ? String(end) : null };
}

/**
 * The counts cover the messages that passed the filter, not the chat's whole history. A message
 * with several attachments adds one to media_count.
 */
function describeFeed(messages: Message[]) {
  // A group is created together with its first message, so there is one to take.
  const [latest] = messages as [Message];
  const count = (fits: (message: Message) => boolean) => messages.filter(fits).length;
  return {
    id: latest.feed_id,
    name: latest.feed_name,
    channel: latest.channel,
    account: latest.row.account,
    message_count: messages.length,
    latest_at: latest.at,
    participants: [...new Set(messages.map(({ row }) => row.sender))],
    latest_preview: latest.row.text,
    sent_by_person_count: count(({ person_role }) => person_role === "sent_by"),
    in_chat_with_count: count(({ person_role }) => person_role === "in_chat_with"),
    media_count: count(({ attachments }) => attachments.length > 0),
    suggested_count: count(({ association }) => association === "suggested"),
  };
}

function readFeeds(tool: Tool, fields: Fields) {
  const messages = readPersonMessages(tool, fields.id!).filter(isWanted(fields));
  // A Map keeps the order of first insertion, so feeds come out in the order of their latest
  // messages.
  const feeds = new Map<string, Message[]>();
  for (const message of messages)
    feeds.set(message.feed_id, [...(feeds.get(message.feed_id) ?? []), message]);
  // The cursor counts feeds here, not messages. The identities aren't paged and come whole with
  // each page.
  return {
    schema_version: 2 as const,
    operation: "person_feeds",
    ...pageOf([...feeds.values()].map(describeFeed), fields),
    identities: tool.reads.all(
      "SELECT kind, value, verified_at FROM identities WHERE person_id = ?",
      fields.id,
    ),
  };
}

function readActivities(tool: Tool, fields: Fields): Activity[] {
  // The row is taken off, so that an event carries the common fields and not the index row.
  const messages = readPersonMessages(tool, fields.id!).map(({ row, ...activity }) => activity);
  // Two lists are joined, so they need sorting again to run newest first. Times are compared as
  // text, which agrees with their order in time as long as they share one ISO form.
  return [...messages, ...readCallsAndRecordings(tool, fields.id!)]
    .filter(isWanted(fields))
    .sort((a, b) => (a.at < b.at ? 1 : -1));
}

const countBy = (values: string[]) => {
  const counts: Record<string, number> = {};
  for (const value of values) counts[value] = (counts[value] ?? 0) + 1;
  return counts;
};

function describeDay(date: string, activities: Activity[], tz?: string) {
  // Hours are counted for confirmed activities alone, per channel: two phone calls at 09:10 and
  // 09:40 give phone with 09 set to 2.
  const hourOf = hourIn(tz);
  const confirmed = activities.filter(({ association }) => association === "confirmed");
  const confirmed_channels = countBy(confirmed.map(({ channel }) => channel));
  const hours = Object.keys(confirmed_channels).map((channel) => [
    channel,
    countBy(confirmed.filter((each) => each.channel === channel).map(({ at }) => hourOf(at))),
  ]);
  return {
    date,
    confirmed_count: confirmed.length,
    channels: countBy(activities.map(({ channel }) => channel)),
    confirmed_channels,
    confirmed_channel_hours: Object.fromEntries(hours),
  };
}

function readActivity(tool: Tool, fields: Fields) {
  const activities = readActivities(tool, fields);
  // Dates and activities go through the same formatter, otherwise an activity near midnight could
  // miss its day.
  const dayOf = dayIn(fields.tz);
  const until = fields.end ? Date.parse(fields.end) : Date.now();
  // Every day of the period, oldest first, whatever happened on it.
  const dates = Array.from({ length: Number(fields.days) }, (_, index) =>
    dayOf(new Date(until - index * DAY).toISOString()),
  ).reverse();
  const confirmed = activities.filter(({ association }) => association === "confirmed").length;
  return {
    schema_version: 2 as const,
    operation: "person_activity",
    days: dates.map((date) =>
      describeDay(
        date,
        activities.filter(({ at }) => dayOf(at) === date),
        fields.tz,
      ),
    ),
    coverage: readCoverage(tool.reads),
    confirmed_total: confirmed,
    suggested_total: activities.length - confirmed,
  };
}

/**
 * The value after --source arrives as the field channel, which isWanted reads.
 */
const PERIOD = "[--end {end}] [--tz {tz}] [--source {channel}]";

export const activityCommands: Commands = {
  [`person-feeds {id} --days {days} --json --limit {limit} ${PERIOD} [--cursor {cursor}]`]: readFeeds,
  [`person-activity {id} --days {days} --json ${PERIOD} [--feed {feed}]`]: readActivity,
  [`person-events {id} --days {days} --json --limit {limit} ${PERIOD} [--feed {feed}] [--day {day}] [--cursor {cursor}]`]:
    (tool, fields) => ({
      schema_version: 2,
      operation: "person_events",
      ...pageOf(readActivities(tool, fields), fields),
    }),
};
