import type { CommsDatabase } from "./comms-database";
import { conversationId, groupConversations, type InConversation, withNewest } from "./group-conversations";
import { readMessageRows } from "./message-rows";

const PAGE_SIZE = 100;

/** All conversations, those with the latest message first. The cursor is the last one's id. */
export function readConversations(db: CommsDatabase, { cursor }: { cursor?: string } = {}) {
  const messages = db.all<InConversation & { id: string }>(
    "SELECT id, at, channel, account, chat_id, chat_name FROM messages ORDER BY at DESC",
  );
  const conversations = groupConversations(messages, conversationId);
  const before = cursor ? conversations.findIndex(({ id }) => id === cursor) : -1;
  if (cursor && before < 0) throw new Error("Refresh the conversation list before paging.");
  const rest = conversations.slice(before + 1);
  const page = rest.slice(0, PAGE_SIZE).map(withNewest);
  const shown = page.flatMap(({ items }) => items.map(({ id }) => id));
  const rows = new Map(readMessageRows(db, shown).map((row) => [row.id, row]));
  return {
    schema_version: 2 as const,
    operation: "indexed_conversations",
    items: page.map((conversation) => ({
      ...conversation,
      items: conversation.items.flatMap(({ id }) => rows.get(id) ?? []),
    })),
    next_cursor: rest.length > PAGE_SIZE ? page.at(-1)?.id : null,
  };
}
