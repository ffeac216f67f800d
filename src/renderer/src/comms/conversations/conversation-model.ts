/*
 * Derives what the conversation list shows from the loaded conversations: their sources with
 * counts, a short preview, the linked names and the matches of a search. The functions are pure
 * and share conversationSource, so the counts and the filter agree on where a conversation
 * belongs.
 */
import { PHONE_MESSAGE_CHANNELS } from "@shared/comms/contact-points";
import { foundIn } from "@shared/util/token-search";
import type { Conversation } from "./conversation";

/** In place of a source. */
export const ALL_SOURCES = "all";

/**
 * Up to 240 characters stay whole. A text of 241 is cut to 237 and gets an ellipsis, which makes
 * 238 at most.
 */
const MAX_PREVIEW = 240;
const ELLIPSIS_AT = 237;

export interface ConversationSource {
  key: string;
  channel: string;
  account: string;
  /** Of the loaded conversations. */
  count: number;
}

/** Where a conversation comes from: one mail account, or one kind of chat. */
export function conversationSource({ channel, account }: Conversation): string {
  // Lowercased, so that "Gmail" and "gmail" don't become two sources.
  const name = channel.toLowerCase();
  if (name === "email" || name === "gmail") return `email:${account.toLowerCase()}`;
  return PHONE_MESSAGE_CHANNELS.includes(name) ? "messages" : name || "other";
}

/**
 * Orders mail accounts first, then phone messages, WhatsApp and the rest.
 */
function rank(key: string): number {
  if (key.startsWith("email:")) return 0;
  return key === "messages" ? 1 : key === "whatsapp" ? 2 : 3;
}

export function conversationSources(conversations: Conversation[]): ConversationSource[] {
  const sources = new Map<string, ConversationSource>();
  for (const conversation of conversations) {
    const key = conversationSource(conversation);
    const { channel, account } = conversation;
    // Channel and account come from the first conversation of the source; later ones just raise
    // the count.
    const source = sources.get(key) ?? { key, channel, account, count: 0 };
    source.count++;
    sources.set(key, source);
  }
  // Equal ranks go by key, so the order doesn't depend on which conversation came first.
  return [...sources.values()].sort((a, b) => rank(a.key) - rank(b.key) || a.key.localeCompare(b.key));
}

export function conversationPreview({ items }: Conversation): string {
  // Line breaks and runs of spaces become one space before the length is measured.
  const text = (items[0]?.text ?? "").replace(/\s+/g, " ").trim();
  return text.length > MAX_PREVIEW ? `${text.slice(0, ELLIPSIS_AT).trimEnd()}…` : text;
}

/** The topics and people that the owner linked to its messages; what is merely suggested doesn't count. */
export function recentReviewedContexts({ items }: Conversation): string[] {
  const names = items.flatMap(({ group_names }) => group_names);
  return [...new Set(names.filter((name) => name.trim() !== ""))];
}

export function filterConversations(
  conversations: Conversation[],
  source: string,
  query: string,
): Conversation[] {
  const shown = conversations.filter(
    (conversation) => source === ALL_SOURCES || source === conversationSource(conversation),
  );
  // Searches the shortened preview, not the full text, so a word beyond the cut isn't found.
  return foundIn(shown, query, (conversation) => [
    conversation.name,
    conversation.account,
    conversationPreview(conversation),
    ...recentReviewedContexts(conversation),
  ]);
}
