import type { CommsConversation } from "@shared/comms/index-rows";

/** How many messages a list shows of each conversation. */
export const NEWEST_SHOWN = 5;

/** What tells a message's conversation. */
export interface InConversation {
  at: string;
  channel: string;
  account: string;
  chat_id: string;
  chat_name: string | null;
}

export const conversationId = ({ account, chat_id }: Pick<InConversation, "account" | "chat_id">): string =>
  `${account ?? ""}:${chat_id ?? ""}`;

/** A conversation's id in a query, as `conversationId` makes it. */
export const CONVERSATION_ID = "coalesce(account, '') || ':' || coalesce(chat_id, '')";

/** Two channels may have a conversation of one id. */
export const withinChannel = (message: InConversation): string =>
  `${message.channel} ${conversationId(message)}`;

/** The first of the messages names its conversation; that with the latest message comes first. */
export function groupConversations<Item extends InConversation>(
  messages: Item[],
  keyOf: (message: Item) => string,
): CommsConversation<Item>[] {
  const conversations = new Map<string, CommsConversation<Item>>();
  for (const message of messages) {
    const key = keyOf(message);
    const known = conversations.get(key);
    if (known) {
      known.items.push(message);
      if (message.at > known.latest_at) known.latest_at = message.at;
      continue;
    }
    const { at, channel, account, chat_id, chat_name } = message;
    conversations.set(key, {
      id: conversationId(message),
      channel,
      account,
      chat_id,
      name: chat_name ?? chat_id,
      latest_at: at,
      items: [message],
    });
  }
  return [...conversations.values()].sort((a, b) => byLatest(a.latest_at, b.latest_at));
}

/** Newest first; times are compared as text. */
export const byLatest = (a: string | null, b: string | null): number => {
  const [first, second] = [a ?? "", b ?? ""];
  return first > second ? -1 : Number(first < second);
};
