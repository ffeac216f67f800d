/*
 * Turns the newest page of a conversation into one-line memory texts, first to show them and later
 * to send them. Both steps read the page afresh and build the texts the same way, so a message
 * that hasn't changed gives the same text twice. That lets the push compare its texts with those
 * the user saw and stop at a difference.
 */
import { MAX_MEMORY_LENGTH, MEMORY_CHANGED } from "@shared/comms/account-requests";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { listOf, recordOf, stringOrEmpty } from "@shared/util/loose";
import type { CommsBridge } from "../comms-bridge";
import { envelope } from "../comms-call";
import { type CommsMemoryRecord, contentHash } from "./memory-record";

type IndexReader = Pick<CommsBridge, "request">;

/** Only what was said last is offered. */
const PAGE_LENGTH = 8;
const MAX_PREVIEW_RECORDS = 20;
/** Anything shorter, such as "ok", is not worth remembering. */
const MIN_TEXT_LENGTH = 4;

/** What the assistant would remember of one message. */
interface CommsMemoryPreviewRecord {
  /** The message's. */
  id: string;
  at: string;
  sender: string;
  value: string;
}

function buildMemoryRecords(
  conversation: Record<string, unknown>,
  items: unknown[],
): CommsMemoryPreviewRecord[] {
  const name = stringOrEmpty(conversation.name) || stringOrEmpty(conversation.chat_id) || "Conversation";
  const records = items.map(recordOf).flatMap((item) => {
    // Whitespace is collapsed before the length is measured: " ok \n" becomes "ok", has 2
    // characters and is dropped.
    const text = stringOrEmpty(item.text).replace(/\s+/g, " ").trim();
    if (text.length < MIN_TEXT_LENGTH) return [];
    const [id, at, sender] = [stringOrEmpty(item.id), stringOrEmpty(item.at), stringOrEmpty(item.sender)];
    // The origin goes in front so that the memory makes sense by itself: name "Team", time
    // "09:00", sender "Ana" and text "see you" give "Team · 09:00 · Ana: see you". The cut below
    // counts the origin too, so a long text loses its end.
    const origin = [name, at, ...(sender ? [sender] : [])].join(" · ");
    return [{ id, at, sender, value: `${origin}: ${text}`.slice(0, MAX_MEMORY_LENGTH) }];
  });
  return records.slice(0, MAX_PREVIEW_RECORDS);
}

async function conversationRecords(bridge: IndexReader, conversationId: string) {
  const page = await bridge.request({ kind: "conversationPage", id: conversationId, limit: PAGE_LENGTH });
  const conversation = recordOf(page.conversation);
  return { conversation, records: buildMemoryRecords(conversation, listOf(conversation.items)) };
}

export async function previewMemory(bridge: IndexReader, conversationId: string): Promise<CommsEnvelope> {
  const { conversation, records } = await conversationRecords(bridge, conversationId);
  const name = stringOrEmpty(conversation.name) || stringOrEmpty(conversation.chat_id);
  return envelope("memory_preview", { conversation: { id: conversationId, name }, records });
}

/**
 * The picked messages as they are now; one that newer messages have pushed off the page is left out. Nothing goes out that
 * the user hasn't seen.
 */
export async function prepareMemoryPush(
  bridge: IndexReader,
  conversationId: string,
  messageIds: string[],
  seen?: string[],
): Promise<CommsMemoryRecord[]> {
  const { records } = await conversationRecords(bridge, conversationId);
  const picked = records.filter(({ id }) => messageIds.includes(id));
  if (picked.length === 0) throw new Error("Select at least one indexed message to remember.");
  // The whole text is compared, origin included, so a renamed conversation fails here as an edited
  // message does. Without a seen list the check is skipped.
  if (seen && !picked.every(({ value }) => seen.includes(value))) throw new Error(MEMORY_CHANGED);
  // The key covers conversation, message and text: pushing an unchanged message again repeats its
  // key, while a changed text gets a new one.
  return picked.map(({ id, value }) => ({
    value,
    kind: "comms",
    evidence: `message:${id}`,
    idempotencyKey: `comms:${contentHash([conversationId, id, value])}`,
  }));
}
