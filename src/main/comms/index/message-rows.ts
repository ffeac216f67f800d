/*
 * Turns a list of message ids into the rows that the rest of the program shows. The ids are joined
 * in SQL to messages, suggestions and work state, while links, rejections and group names are
 * loaded beside them as lookups. Each stored row is then merged with these lookups in memory,
 * without further queries. A classification counts only while its hash equals the message's and
 * its policy is known; otherwise the suggestion is null and the raw result is handed on.
 */
import type { CommsMessageRow, GroupMembership } from "@shared/comms/index-rows";
import { isString } from "@shared/util/guards";
import type { CommsDatabase } from "./comms-database";
import { membership, type NamedGroup, readLinks } from "./group-links";
import { storedList, storedObject } from "./stored-json";

/** The policy under which messages are classified now; what earlier ones said is still shown. */
export const POLICY = "comms-focus/5";
export const LEGACY_POLICIES = ["comms-focus/4", "comms-focus/3"] as const;

/**
 * Reads 'comms-focus/5', 'comms-focus/4', 'comms-focus/3', ready to stand in an SQL IN list. The
 * names are quoted but not escaped, so a policy name must hold no single quote.
 */
export const ANY_POLICY = [POLICY, ...LEGACY_POLICIES].map((policy) => `'${policy}'`).join(", ");

/** A message, its classification and its work state as they are stored. */
type StoredMessage = Omit<
  CommsMessageRow,
  | "attachments"
  | "suggestion"
  | "suggestion_legacy"
  | "proposed_action"
  | "source_command"
  | keyof GroupMembership
> & { attachments: string | null; result: string | null };

/**
 * The key from json_each is the position in the array, so the rows come back in the order of the
 * ids. An id without a message gives no row, and an id given twice gives two. The left joins keep
 * messages that have no suggestion or work state.
 */
const JOINED = `SELECT m.*, s.result, s.review_state, s.hash AS suggestion_hash, s.policy AS suggestion_policy,
    w.state AS work_state, w.until_at
  FROM json_each(?) AS wanted JOIN messages AS m ON m.id = wanted.value
  LEFT JOIN suggestions AS s ON s.message_id = m.id LEFT JOIN work_state AS w ON w.message_id = m.id
  ORDER BY wanted.key`;

/** Whether the classification was made from the message as it is now, under a policy that is still known. */
const isClassified = ({ suggestion_hash, suggestion_policy, hash }: StoredMessage): boolean =>
  suggestion_hash !== null &&
  suggestion_hash === hash &&
  [POLICY, ...LEGACY_POLICIES].some((policy) => policy === suggestion_policy);

/**
 * For example, "send_reply" in a chat named Team becomes "Send reply · Team".
 */
function proposedAction(action: unknown, { chat_name, chat_id }: StoredMessage): string | null {
  if (!isString(action) || action === "none") return null;
  const words = action.replaceAll("_", " ");
  return `${words.charAt(0).toUpperCase()}${words.slice(1)} · ${chat_name ?? chat_id}`;
}

function serialiseMessageRow(
  stored: StoredMessage,
  linked: NamedGroup[],
  isRejected: (groupId: string) => boolean,
  nameOf: Map<string, string>,
): CommsMessageRow {
  const { result, ...columns } = stored;
  const classified = isClassified(stored);
  const classification = classified ? result : null;
  // Without a suggestion the left join leaves the hash null. A hash that is there but fails the
  // test belongs to an earlier content or an unknown policy.
  const openState = stored.suggestion_hash === null ? "unclassified" : "stale";
  const suggestion = classification ? storedObject(classification) : null;
  // The suggestion is parsed JSON whose fields nobody has checked, so anything but a list counts
  // as empty and entries that are no strings are dropped.
  const proposed = Array.isArray(suggestion?.groups) ? suggestion.groups.filter(isString) : [];
  // With a, b and c proposed, a already linked and b rejected, only c is left.
  const suggested = proposed.filter((id) => !linked.some((group) => group.id === id) && !isRejected(id));
  return {
    ...columns,
    ...(!classification && { result }),
    review_state: classified ? stored.review_state : openState,
    attachments: storedList(stored.attachments),
    suggestion,
    suggestion_legacy: classified && stored.suggestion_policy !== POLICY,
    ...membership(linked),
    suggested_groups: suggested,
    suggested_group_names: suggested.flatMap((id) => nameOf.get(id) ?? []),
    proposed_action: proposedAction(suggestion?.action, stored),
    source_command: `comms history '${(stored.chat_id ?? "").replaceAll("'", "")}'`,
  };
}

/** The messages with these ids, in their order. However many there are, it takes four queries. */
export function readMessageRows(db: CommsDatabase, ids: string[]): CommsMessageRow[] {
  const wanted = JSON.stringify(ids);
  const linked = readLinks(db, "links", ids);
  const rejections = new Set(
    db
      .all<{ message_id: string; group_id: string }>(
        `SELECT r.message_id, r.group_id FROM json_each(?) AS wanted
         JOIN rejections AS r ON r.message_id = wanted.value`,
        wanted,
      )
      .map(({ message_id, group_id }) => `${message_id} ${group_id}`),
  );
  // A proposed id without a group here gets no name, so the list of names can be shorter than the
  // list of ids and must not be matched to it by position.
  const nameOf = new Map(
    db.all<NamedGroup>("SELECT id, name FROM groups").map(({ id, name }) => [id, name] as const),
  );
  return db
    .all<StoredMessage>(JOINED, wanted)
    .map((stored) =>
      serialiseMessageRow(
        stored,
        linked.get(stored.id) ?? [],
        (groupId) => rejections.has(`${stored.id} ${groupId}`),
        nameOf,
      ),
    );
}

export function readMessageDetail(db: CommsDatabase, messageId: string): CommsMessageRow {
  const [row] = readMessageRows(db, [messageId]);
  if (!row) throw new Error(`Unknown indexed message: ${messageId}`);
  return row;
}
