import { isString } from "@shared/util/guards";
import type { CommsDatabase } from "./comms-database";
import type { InConversation } from "./group-conversations";
import type { CommsGroup } from "./groups";
import { type CommsMemoRow, readMemoRows } from "./memos";
import { CLASSIFICATION } from "./message-rows";
import { contactKey, identityKey } from "./sender-contact";
import { storedObject } from "./stored-json";

const MAX_MEMOS = 10_000;

/** `name` may also be an alias, in any letter case; an id is taken at once. */
export function resolveGroup(groups: Iterable<CommsGroup>, term: string): CommsGroup {
  const all = [...groups];
  const exact = all.find(({ id }) => id === term);
  if (exact) return exact;
  const wanted = term.toLowerCase();
  const named = all.filter(({ name, aliases }) =>
    [name, ...aliases].some((known) => isString(known) && known.toLowerCase() === wanted),
  );
  if (named.length > 1) throw new Error("ambiguous_group");
  if (!named[0]) throw new Error("unknown_group");
  return named[0];
}

export const resolvePerson = (groups: Iterable<CommsGroup>, term: string): CommsGroup =>
  resolveGroup(
    [...groups].filter(({ kind }) => kind === "person"),
    term,
  );

interface Scanned extends InConversation {
  id: string;
  sender: string | null;
  result: string | null;
  link: "confirmed" | "rejected" | null;
}

/** Messages linked to the group, suggested for it, or sent by the person it is; newest first. */
export function readGroupMessages(db: CommsDatabase, { id, kind }: CommsGroup): Scanned[] {
  const addresses = new Set(
    kind === "person"
      ? db
          .all<{ kind: string; value: string }>("SELECT kind, value FROM identities WHERE person_id = ?", id)
          .map(contactKey)
      : [],
  );
  const isSuggested = ({ link, result }: Scanned) => {
    const proposed = link === "rejected" ? null : storedObject(result)?.groups;
    return Array.isArray(proposed) && proposed.includes(id);
  };
  const isFrom = (message: Scanned) => {
    const contact = addresses.size > 0 && identityKey(message);
    return contact && addresses.has(contactKey(contact));
  };
  return db
    .all<Scanned>(
      `SELECT m.id, m.at, m.channel, m.account, m.chat_id, m.chat_name, m.sender, c.result,
         CASE WHEN l.group_id IS NOT NULL THEN 'confirmed' WHEN r.group_id IS NOT NULL THEN 'rejected' END AS link
       FROM messages AS m ${CLASSIFICATION}
         LEFT JOIN links AS l ON l.message_id = m.id AND l.group_id = ?
         LEFT JOIN rejections AS r ON r.message_id = m.id AND r.group_id = ?
       ORDER BY m.at DESC`,
      id,
      id,
    )
    .filter((message) => message.link === "confirmed" || isFrom(message) || isSuggested(message));
}

/** Newest first. */
export const readGroupMemos = (db: CommsDatabase, { id }: CommsGroup): CommsMemoRow[] =>
  readMemoRows(db, { limit: MAX_MEMOS }).filter(
    ({ groups, suggested_groups }) => groups.includes(id) || suggested_groups.includes(id),
  );
