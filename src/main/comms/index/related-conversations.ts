/*
 * Lists the latest conversations with the other end of a call. The call is first turned into an
 * endpoint: the channels to look in and a test for single messages. The messages of those channels
 * are then walked newest first, and the first match in each conversation supplies its entry. A
 * call that yields no endpoint gives an empty list.
 */
import { PHONE_MESSAGE_CHANNELS } from "@shared/comms/contact-points";
import type { CommsDatabase } from "./comms-database";
import type { InConversation } from "./group-conversations";
import { withinChannel } from "./group-conversations";
import { northAmericanNumber, senderAddress, whatsAppChat } from "./sender-contact";

const MAX_RELATED = 20;

/**
 * The query replaces a null sender with an empty text, so the tests can use it without a check.
 */
interface Sent extends InConversation {
  sender: string;
  from_me: number;
}

/** The other end of a call. */
interface CallEnd {
  source: string;
  remote_handle: string | null;
  remote_kind: string | null;
  participants: unknown[];
}

/**
 * The channels narrow the query; the test runs in code, since both sides must first be brought to
 * one form.
 */
interface Endpoint {
  channels: string[];
  matches(message: Sent): boolean;
}

/** How messages from the other end of a call are told, where it had just one. */
function endpointOf({ source, remote_handle, remote_kind, participants }: CallEnd): Endpoint | null {
  if (!remote_handle || participants.length !== 1) return null;
  const address = remote_handle.toLowerCase();
  if (source === "whatsapp")
    return {
      channels: ["whatsapp"],
      // A match by chat also takes the owner's own messages, a match by sender only received ones.
      matches: ({ chat_id, from_me, sender }) =>
        whatsAppChat(chat_id) === address || (!from_me && sender.toLowerCase() === address),
    };
  if (remote_kind === "email")
    return {
      channels: ["email"],
      // Only received messages count here and for phones, so latest_at is the time of the newest
      // one received, even if the owner wrote later.
      matches: ({ from_me, sender }) => !from_me && senderAddress(sender).toLowerCase() === address,
    };
  const phone = remote_kind === "phone" ? northAmericanNumber(remote_handle) : null;
  if (!phone) return null;
  return {
    channels: PHONE_MESSAGE_CHANNELS,
    matches: ({ from_me, sender }) => !from_me && northAmericanNumber(sender) === phone,
  };
}

/** The latest conversations with whoever was called. */
export function relatedConversations(db: CommsDatabase, call: CallEnd) {
  const endpoint = endpointOf(call);
  if (!endpoint) return [];
  const messages = db
    .statement(
      `SELECT at, channel, account, coalesce(chat_id, '') AS chat_id, chat_name, coalesce(sender, '') AS sender, from_me
       FROM messages WHERE channel IN (SELECT value FROM json_each(?)) ORDER BY at DESC`,
    )
    .iterate(JSON.stringify(endpoint.channels)) as IterableIterator<Sent>;
  const related = new Map<string, object>();
  for (const message of messages) {
    const key = withinChannel(message);
    // A message that doesn't match leaves its conversation open, so an older one in it can still
    // match.
    if (related.has(key) || !endpoint.matches(message)) continue;
    const { at, channel, account, chat_id, chat_name } = message;
    related.set(key, {
      channel,
      account,
      chat_id,
      name: chat_name ?? chat_id,
      latest_at: at,
      match_basis: "exact_endpoint_unverified",
    });
    if (related.size === MAX_RELATED) break;
  }
  return [...related.values()];
}
