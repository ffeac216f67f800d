import { isString } from "@shared/util/guards";
import type { CommsDatabase } from "./comms-database";
import type { CommsGroup } from "./groups";
import { type CommsMemoRow, readMemoRows } from "./memos";
import { ANY_POLICY } from "./message-rows";

const MAX_MEMOS = 10_000;

/** Finds a group by id, or by the name or alias that only one group has, in any letter case. */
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

/** Messages that the classification proposes for a group, as they now are. */
const SUGGESTED = `(m.id, m.hash) IN (
    SELECT message_id, hash FROM suggestions
    WHERE policy IN (${ANY_POLICY}) AND CASE WHEN json_valid(result)
      THEN EXISTS (SELECT 1 FROM json_each(result, '$.groups') WHERE value = ?) END)
  AND m.id NOT IN (SELECT message_id FROM rejections WHERE group_id = ?)`;

/** Only people have addresses. */
const SENT = `sender_contact(m.channel, m.chat_id, m.sender) IN (
    SELECT kind || ' ' || value FROM identities WHERE person_id = ?)`;

/** Messages linked to the group, suggested for it, or sent by the person it is; newest first. */
export function readGroupMessages(db: CommsDatabase, { id, kind }: CommsGroup): string[] {
  const isPerson = kind === "person";
  const rows = db.all<{ id: string }>(
    `SELECT m.id FROM messages AS m
     WHERE m.id IN (SELECT message_id FROM links WHERE group_id = ?) OR (${SUGGESTED}) ${isPerson ? `OR ${SENT}` : ""}
     ORDER BY m.at DESC`,
    ...Array(isPerson ? 4 : 3).fill(id),
  );
  return rows.map((row) => row.id);
}

/** Newest first. */
export const readGroupMemos = (db: CommsDatabase, { id }: CommsGroup): CommsMemoRow[] =>
  readMemoRows(db, { limit: MAX_MEMOS }).filter(
    ({ groups, suggested_groups }) => groups.includes(id) || suggested_groups.includes(id),
  );
