import { existsSync, readFileSync, statSync } from "node:fs";
import { writeFileAtomicSync } from "@main/storage/atomic-write";
import { type CopilotSnapshot, isCopilotConversation } from "@shared/assistant/copilot";
import { parseJson } from "@shared/util/json";

const MAX_BYTES = 2_000_000;

const EMPTY: CopilotSnapshot = { version: 1, messages: [], memories: [], busy: false, error: null };

interface Marked {
  /**
   * Earlier versions didn't note what was personal, nor that drafts were read, so whatever was asked about a workspace then
   * counts as that.
   */
  marksPersonal?: boolean;
}

const marked = (conversation: CopilotSnapshot): CopilotSnapshot & Marked => ({
  ...conversation,
  marksPersonal: true,
});

/** Throws for a file that can't be understood. */
export function readConversation(path: string): CopilotSnapshot {
  if (!existsSync(path)) return EMPTY;
  if (statSync(path).size > MAX_BYTES)
    throw new Error("The assistant's conversation is too long to be read.");
  // A parser's own error would quote the conversation.
  const stored = parseJson(readFileSync(path, "utf8"));
  if (!isCopilotConversation(stored)) throw new Error("The assistant's conversation has an unknown form.");
  const { marksPersonal, ...conversation }: typeof stored & Marked = stored;
  const messages = stored.messages.map((message) => ({
    ...message,
    // The process ended in the middle of these replies.
    ...(message.state === "pending" && { state: "interrupted" as const }),
    ...(!marksPersonal && (message.reads || message.surface?.workspaceId) && { personal: true }),
  }));
  return { ...conversation, messages, busy: false, error: null };
}

export function writeConversation(path: string, conversation: CopilotSnapshot): void {
  const text = JSON.stringify(marked(conversation));
  if (Buffer.byteLength(text) > MAX_BYTES) throw new Error("The assistant's conversation is too long.");
  writeFileAtomicSync(path, text);
}

/** Without its oldest messages if it could otherwise not be read again. Chinese takes three bytes a character. */
export function withinFileLimit(conversation: CopilotSnapshot): CopilotSnapshot {
  const bytesOf = (value: unknown) => Buffer.byteLength(JSON.stringify(value));
  let excess = bytesOf(marked(conversation)) - MAX_BYTES;
  if (excess <= 0) return conversation;
  const messages = [...conversation.messages];
  while (excess > 0 && messages.length > 0) excess -= bytesOf(messages.shift());
  return { ...conversation, messages };
}
