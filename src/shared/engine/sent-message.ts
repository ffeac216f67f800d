import type { ChatAttachment } from "@shared/files/attachment-rules";
import { z } from "zod";

/** What a composer holds. */
export interface ComposerDraft {
  text: string;
  attachments: ChatAttachment[];
}

const draft = z.object({ text: z.string(), attachments: z.custom<ChatAttachment[]>(Array.isArray) });

/** Goes with a message that the host is to own: whatever becomes of it, the host brings it to an end. */
export const handedMessageSchema = z.object({
  id: z.string().regex(/^[\w-]{1,100}$/),
  /** The tab it was typed in; the one on view, if the page knows none. */
  runtimeId: z.string().nullable(),
  /** As the chat shows it. */
  text: z.string(),
  /** What goes back to the composer if the message doesn't reach its conversation. */
  draft,
});

export type HandedMessage = z.infer<typeof handedMessageSchema>;

/** A message that the host owns and its engine has yet to say. */
export interface SentMessage {
  id: string;
  workspaceId: string;
  text: string;
  sentAt: number;
  /** The engine holds it until the running turn has room. */
  queued?: true;
  /** It goes back to the composer, and stays with the host until the page has stored it. */
  returned?: {
    /** Only in the first snapshot that tells of it, since pictures may be large. A new page asks for it. */
    draft?: ComposerDraft;
    /** Only if it was refused, not if it was stopped. It may be empty. */
    reason?: string;
    /** The conversation that it was meant for, if that had a file by then. */
    sessionPath?: string;
  };
}

/** What the host holds for a page that has just started. */
export interface RecoveredMessages {
  /** All that go back, with their drafts, in the order in which they were sent. */
  returned: SentMessage[];
  /** Of those the page asked for, what never reached the host. */
  unknown: string[];
}
