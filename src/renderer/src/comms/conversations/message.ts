import type * as z from "zod/mini";
import { figure, list, record, text, truth } from "../reply-parts";

// What is replied about the messages of one conversation.

export const attachments = list(record({ name: text, mime_type: text }));

const message = record({
  id: text,
  /** A mail's id in its mailbox. */
  source_id: text,
  at: text,
  sender: text,
  /** The owner's own. */
  from_me: truth,
  account: text,
  text,
  attachments,
  url: text,
});
export type Message = z.infer<typeof message>;

export const conversationReply = record({
  conversation: record({
    /** Oldest first. */
    items: list(message),
    total_items: figure,
  }),
  /** Leads to older ones. */
  next_cursor: text,
});

/** One mail in full. */
export const mailReply = record({
  source_id: text,
  thread_id: text,
  /** The owner's address that it came to. */
  account_address: text,
  from: text,
  reply_to: text,
  to: text,
  cc: text,
  subject: text,
  at: text,
  text,
  body_html: text,
  body_truncated: truth,
  attachments,
  links: list(record({ label: text, url: text })),
  url: text,
});
export type Mail = z.infer<typeof mailReply>;
