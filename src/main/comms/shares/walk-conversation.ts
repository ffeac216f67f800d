/*
 * Reads a conversation page by page through the bridge and hands its shareable messages to a
 * visitor. Each page's header is checked against the first page's, each message against the
 * conversation, and a single preview object gathers count, time span and senders along the way.
 * Whatever doesn't fit ends the walk with an error, by which time earlier pages have already been
 * visited.
 */
import { PROVIDER_RULES, type Provider, providerOf } from "@shared/comms/share-providers";
import { listOf, recordOf, stringOrEmpty } from "@shared/util/loose";
import type { CommsBridge } from "../comms-bridge";

const PAGE_LENGTH = 100;
const MAX_MESSAGES = 100_000;
const MAX_TEXT_LENGTH = 20_000;
const MAX_SENDER_LENGTH = 160;
const MAX_SENDERS = 30;
const MAX_CURSOR_LENGTH = 130;

const SOURCE = /^[\w-]{8,256}$/;
/** A phone's notice such as "Reacted 👍 to …". */
const REACTION = /^Reacted\s.+?\sto\s./s;
const PLACEHOLDER = "(message)";

/** What the user reviews before sharing. */
export interface ClientConversationPreview {
  conversationId: string;
  provider: Provider;
  chatId: string;
  chatName: string;
  sourceAccountId: string;
  count: number;
  firstAvailableAt: string | null;
  lastAvailableAt: string | null;
  senders: string[];
  /** How complete the index is. */
  coverageNote: string;
}

export interface SharedMessage {
  sourceId: string;
  sender: string;
  at: string;
  text: string;
}

/**
 * Runs for every page: the first result becomes the running preview, later ones only serve to
 * compare identities. The chat ID also has to match the pattern of its provider.
 */
function emptyPreview(conversationId: string, value: unknown): ClientConversationPreview {
  const conversation = recordOf(value);
  const provider = providerOf(stringOrEmpty(conversation.channel));
  const chatId = stringOrEmpty(conversation.chat_id);
  const chatName = stringOrEmpty(conversation.name);
  const sourceAccountId = stringOrEmpty(conversation.account);
  const isComplete = conversation.id === conversationId && chatName && sourceAccountId;
  if (!isComplete || !provider || !PROVIDER_RULES[provider].chatId.test(chatId)) {
    throw new Error("Choose one indexed conversation");
  }
  return {
    conversationId,
    provider,
    chatId,
    chatName,
    sourceAccountId,
    count: 0,
    firstAvailableAt: null,
    lastAvailableAt: null,
    senders: [],
    coverageNote: PROVIDER_RULES[provider].coverageNote,
  };
}

/**
 * The name is left out, so a chat that is renamed during the walk doesn't end it.
 */
const isSameChat = (one: ClientConversationPreview, other: ClientConversationPreview) =>
  one.chatId === other.chatId &&
  one.sourceAccountId === other.sourceAccountId &&
  one.provider === other.provider;

/** Undefined for what says nothing. */
function readMessage(
  value: unknown,
  { provider, sourceAccountId, chatId }: ClientConversationPreview,
): SharedMessage | undefined {
  const item = recordOf(value);
  const sourceId = stringOrEmpty(item.source_id);
  const sender = stringOrEmpty(item.sender);
  const time = Date.parse(stringOrEmpty(item.at));
  const belongs =
    PROVIDER_RULES[provider].channels.includes(stringOrEmpty(item.channel)) &&
    item.account === sourceAccountId &&
    item.chat_id === chatId;
  const isNamed = SOURCE.test(sourceId) && sender !== "" && sender.length <= MAX_SENDER_LENGTH;
  // A message of another chat, account or channel is an error and not skipped, so nothing foreign
  // can slip into a share. This comes before the look at the text, so even an empty message has to
  // belong.
  if (!belongs || !isNamed || Number.isNaN(time)) {
    throw new Error("A source message did not match the selected conversation");
  }
  const text = stringOrEmpty(item.text).trim();
  if (!text || text === PLACEHOLDER || REACTION.test(text)) return undefined;
  if (text.length > MAX_TEXT_LENGTH) throw new Error("A source message is too long to share");
  // Rewritten to UTC in one fixed form: "2024-05-01T10:00:00+02:00" becomes
  // "2024-05-01T08:00:00.000Z". `count` relies on this when it compares times as strings.
  return { sourceId, sender, at: new Date(time).toISOString(), text };
}

/**
 * Changes the preview in place. Messages may come in any order, as both ends of the span are
 * compared each time.
 */
function count(preview: ClientConversationPreview, { at, sender }: SharedMessage): void {
  preview.count += 1;
  if (!preview.firstAvailableAt || at < preview.firstAvailableAt) preview.firstAvailableAt = at;
  if (!preview.lastAvailableAt || at > preview.lastAvailableAt) preview.lastAvailableAt = at;
  // Once the list is full, messages of further senders still count but their names are not added.
  if (preview.senders.length < MAX_SENDERS && !preview.senders.includes(sender)) {
    preview.senders.push(sender);
  }
}

/**
 * Reads a whole conversation, the newest page first. `visit` gets what can be shared of each page, and the preview as
 * far as it was read.
 */
export async function walkConversation(
  bridge: Pick<CommsBridge, "request">,
  conversationId: string,
  visit: (messages: SharedMessage[], preview: ClientConversationPreview) => Promise<void> | void,
): Promise<ClientConversationPreview> {
  const cursors = new Set<string>();
  let preview: ClientConversationPreview | undefined;
  let cursor = "";
  do {
    // The first request has no cursor: spreading an empty string adds no field.
    const page = await bridge.request({
      kind: "conversationPage",
      id: conversationId,
      ...(cursor && { cursor }),
      limit: PAGE_LENGTH,
    });
    const found = emptyPreview(conversationId, page.conversation);
    preview ??= found;
    if (!isSameChat(preview, found)) throw new Error("Conversation identity changed while reading");
    const { isSource } = PROVIDER_RULES[preview.provider];
    const coverage = listOf(page.coverage)
      .map(recordOf)
      .find(({ source }) => isSource(stringOrEmpty(source)));
    // A page without a coverage text keeps the note from before, at first the provider's own.
    preview.coverageNote = stringOrEmpty(coverage?.coverage) || preview.coverageNote;

    const messages: SharedMessage[] = [];
    for (const item of listOf(recordOf(page.conversation).items)) {
      const message = readMessage(item, preview);
      if (!message) continue;
      messages.push(message);
      count(preview, message);
    }
    // Checked before the visit, so the page that crosses the limit is never handed over.
    if (preview.count > MAX_MESSAGES) {
      throw new Error("This local conversation is too large to share in one review");
    }
    // The next page is requested only after the visitor is done. It gets the live preview, which
    // later pages go on changing, so it must copy what it wants to keep.
    await visit(messages, preview);

    cursor = stringOrEmpty(page.next_cursor);
    // A cursor that comes back would make the loop endless: after A, B, A the walk fails. The
    // empty cursor of the last page is not in the set yet, so it passes and ends the loop.
    if (cursor.length > MAX_CURSOR_LENGTH || cursors.has(cursor)) {
      throw new Error("Conversation paging did not advance");
    }
    cursors.add(cursor);
  } while (cursor);
  return preview;
}
