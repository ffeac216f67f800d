/*
 * Stores an action of the owner's under a new random ID, once its source is found in the index.
 * The same request made twice therefore gives two actions.
 */
import { randomUUID } from "node:crypto";
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { isIndexed, now, type WritableIndex } from "./index-writing";

const CONVERSATION_PREFIX = "conversation:";

function isSource(index: WritableIndex, id: string): boolean {
  if (id.startsWith("memo:")) return isIndexed(index, "memo_recordings", id);
  if (id.startsWith("call:")) return isIndexed(index, "call_events", id);
  // An ID without a known prefix is taken for a message.
  if (!id.startsWith(CONVERSATION_PREFIX)) return isIndexed(index, "messages", id);
  const conversation = id.slice(CONVERSATION_PREFIX.length);
  // "conversation:a:b" is looked up as "a:b", the account and chat ID joined by a colon; one
  // message of that chat is enough.
  const find = index.db.prepare("SELECT 1 FROM messages WHERE account || ':' || chat_id = ?");
  return find.get(conversation) !== undefined;
}

/** Something that the owner means to do about a message, recording, call or conversation. */
export function createAction(
  index: WritableIndex,
  { id: source, title }: IndexRequest<"actionCreate">,
): CommsEnvelope {
  if (!isSource(index, source)) throw new Error("Choose an exact indexed source.");
  const id = `action:${randomUUID().replaceAll("-", "")}`;
  const time = now();
  // A single statement, so it needs no transaction around it.
  index.db
    .prepare("INSERT INTO manual_actions VALUES (?, ?, ?, 'confirmed', NULL, ?, ?)")
    .run(id, source, title.trim(), time, time);
  return { schema_version: 2, operation: "updated", id };
}
