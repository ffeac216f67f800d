/*
 * Pages through one conversation, going back from its newest message. A query picks the ids,
 * `readMessageRows` turns them into rows, and the time and id of the oldest row shown become the
 * cursor, which `validateCursor` takes apart on the next call.
 */
import type { CommsDatabase } from "./comms-database";
import { CONVERSATION_ID, conversationId as idOf } from "./group-conversations";
import { readCoverage } from "./index-status";
import { readMessageRows } from "./message-rows";

const MAX_TIME_LENGTH = 40;

interface PageOptions {
  cursor?: string;
  limit?: number;
}

interface Place {
  at: string;
  id: string;
}

/** `total` counts all that the page was taken from. */
type FoundMessage = Place & { total: number };

/** The message that the preceding page ended with. */
function validateCursor(cursor: string): Place {
  // The id is 64 hex digits and holds no bar, so the last bar is the separator. With no bar, or
  // nothing before it, `bar > 0` fails.
  const bar = cursor.lastIndexOf("|");
  const [at, id] = [cursor.slice(0, bar), cursor.slice(bar + 1)];
  const isPlace =
    bar > 0 && at.length <= MAX_TIME_LENGTH && !Number.isNaN(Date.parse(at)) && /^[0-9a-f]{64}$/.test(id);
  if (!isPlace) throw new Error("Use the cursor returned by the preceding conversation page.");
  return { at, id };
}

/** The newest messages of a conversation, or those before the cursor, the oldest first. */
export function readConversationPage(
  db: CommsDatabase,
  conversationId: string,
  { cursor, limit = 50 }: PageOptions = {},
) {
  const before = cursor ? validateCursor(cursor) : null;
  // The window count is taken before LIMIT but after the cursor condition, so it gives the
  // conversation's full size only without a cursor. One row beyond the limit is asked for: at 50,
  // a 51st row sets `truncated` and isn't shown.
  const found = db.all<FoundMessage>(
    `SELECT id, at, count(*) OVER () AS total FROM messages
     WHERE ${CONVERSATION_ID} = ? AND content_scope <> 'source_deleted'
       ${before ? "AND (at, id) < (?, ?)" : ""}
     ORDER BY at DESC, id DESC LIMIT ?`,
    conversationId,
    ...(before ? [before.at, before.id] : []),
    limit + 1,
  );
  const reply = { schema_version: 2 as const, operation: "indexed_conversation" };
  const coverage = readCoverage(db);
  const shown = found.slice(0, limit);
  const rows = readMessageRows(
    db,
    shown.map(({ id }) => id),
  );
  const [newest] = rows;
  if (!newest) {
    // With a cursor, an empty page is the end of the conversation and no error.
    if (!before) throw new Error("No indexed conversation matches that stable ID.");
    const conversation = { id: conversationId, items: [] };
    return { ...reply, conversation, truncated: false, next_cursor: null, coverage };
  }
  const truncated = found.length > limit;
  // Taken before `rows.reverse()` below, which turns the array around in place.
  const oldest = rows.at(-1) ?? newest;
  return {
    ...reply,
    conversation: {
      id: idOf(newest),
      channel: newest.channel,
      account: newest.account,
      chat_id: newest.chat_id,
      name: newest.chat_name ?? newest.chat_id,
      latest_at: newest.at,
      ...(!before && { total_items: found[0]?.total }),
      items: rows.reverse(),
    },
    truncated,
    next_cursor: truncated ? `${oldest.at}|${oldest.id}` : null,
    coverage,
  };
}
