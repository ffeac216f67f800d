/*
 * Lists conversations a page at a time, each with its newest messages and its total. One query
 * ranks all conversation ids, the cursor finds the place in that ranking, and only the page's own
 * conversations have their messages read and grouped.
 */
import type { CommsDatabase } from "./comms-database";
import { CONVERSATION_ID, conversationId, groupConversations, NEWEST_SHOWN } from "./group-conversations";
import { readMessageRows } from "./message-rows";

const PAGE_SIZE = 100;

/** The newest messages of these conversations, newest first. */
const readNewest = (db: CommsDatabase, conversationIds: string[]) =>
  readMessageRows(
    db,
    db
      .all<{ id: string }>(
        `SELECT id FROM (
           SELECT id, at, row_number() OVER (PARTITION BY ${CONVERSATION_ID} ORDER BY at DESC) AS place
           FROM messages WHERE ${CONVERSATION_ID} IN (SELECT value FROM json_each(?)))
         WHERE place <= ? ORDER BY at DESC`,
        JSON.stringify(conversationIds),
        NEWEST_SHOWN,
      )
      .map(({ id }) => id),
  );

/** All conversations, those with the latest message first. The cursor is the last one's id. */
export function readConversations(db: CommsDatabase, { cursor }: { cursor?: string } = {}) {
  const all = db.all<{ id: string; total_items: number }>(
    `SELECT ${CONVERSATION_ID} AS id, count(*) AS total_items FROM messages GROUP BY 1 ORDER BY max(at) DESC`,
  );
  // Without a cursor this is -1, so the slice below starts at 0. With 250 conversations, the first
  // cursor is the id at index 99, the next page starts at 100, and the third holds 50 and has no
  // cursor.
  const before = cursor ? all.findIndex(({ id }) => id === cursor) : -1;
  if (cursor && before < 0) throw new Error("Refresh the conversation list before paging.");
  const rest = all.slice(before + 1);
  const page = rest.slice(0, PAGE_SIZE);
  const newest = readNewest(
    db,
    page.map(({ id }) => id),
  );
  // A lookup by id, since the order of the items comes from `page` and not from the grouping.
  const conversations = new Map(groupConversations(newest, conversationId).map((each) => [each.id, each]));
  return {
    schema_version: 2 as const,
    operation: "indexed_conversations",
    items: page.map(({ id, total_items }) => ({ ...conversations.get(id), total_items })),
    next_cursor: rest.length > PAGE_SIZE ? page.at(-1)?.id : null,
  };
}
