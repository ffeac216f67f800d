import type * as z from "zod/mini";
import { figure, filledTexts, list, record, text, truth } from "../reply-parts";
import { attachments } from "./message";

// What is replied about the list of conversations.

/** What the list shows of a message. */
const listedMessage = record({
  text,
  sender: text,
  /** The owner's own. */
  from_me: truth,
  attachments,
  /** The topics and people that the owner linked to it. */
  group_names: filledTexts,
});

export const conversation = record({
  id: text,
  channel: text,
  account: text,
  chat_id: text,
  name: text,
  latest_at: text,
  /** The newest messages, newest first. */
  items: list(listedMessage),
  /** How many it has. */
  total_items: figure,
});
export type Conversation = z.infer<typeof conversation>;

export const conversationsReply = record({
  items: list(conversation),
  /** Leads to the next page. */
  next_cursor: text,
});
export type Conversations = z.infer<typeof conversationsReply>;
