/*
 * Remembers a scroll anchor for each session and gives it back when the session is shown again. A
 * session without an entry starts at the bottom.
 */
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { findAgain } from "@renderer/transcript/find-again";
import type { ScrollAnchor } from "./scroll-anchor";

/** Where the reader stands in each session, for the life of the page. */
export class ReadingPositions {
  private readonly bySession = new Map<string, { anchor: ScrollAnchor; message?: ChatMessage }>();

  remember(sessionKey: string, anchor: ScrollAnchor, messages: ChatMessage[]): void {
    // The message is kept along with its id, because recall needs it to look for the same message
    // in a later list.
    const message = anchor.kind === "body" ? messages.find(({ id }) => id === anchor.id) : undefined;
    this.bySession.set(sessionKey, { anchor, message });
  }

  recall(sessionKey: string, messages: ChatMessage[]): ScrollAnchor {
    const { anchor = { kind: "bottom" }, message } = this.bySession.get(sessionKey) ?? {};
    if (anchor.kind !== "body" || !message) return anchor;
    // If the message isn't found again, the old id stays, and the anchor still has its distance
    // from the bottom.
    return { ...anchor, id: findAgain(message, messages)?.id ?? anchor.id };
  }
}
