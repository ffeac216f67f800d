import type { MessagesResponse } from "@shared/sessions/types";
import { messagesOnBranch } from "./files/branch";
import { streamLines } from "./files/session-lines";
import { trimGetMessagesResponse, trimMessagePayload } from "./trim-messages";

/** The history that an engine would answer, read from the session file, for where none can run. */
export async function readStoredConversation(sessionPath: string): Promise<MessagesResponse> {
  const messages = await messagesOnBranch(streamLines(sessionPath), trimMessagePayload);
  return trimGetMessagesResponse({ type: "response", success: true, data: { messages } });
}
