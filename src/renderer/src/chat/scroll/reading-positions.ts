import type { ChatMessage } from "@renderer/transcript/chat-types";
import type { ScrollAnchor } from "./scroll-anchor";

/** Messages that the engine gave no id get a new one with every load, and are known again by what they say. */
function findAgain(wanted: ChatMessage, messages: ChatMessage[]): ChatMessage | undefined {
  const twins = messages.filter(({ role, content }) => role === wanted.role && content === wanted.content);
  const distance = ({ id, timestamp }: ChatMessage) =>
    id === wanted.id ? -1 : Math.abs(timestamp - wanted.timestamp);
  return twins.sort((a, b) => distance(a) - distance(b))[0];
}

/** Where the reader stands in each session, for the life of the page. */
export class ReadingPositions {
  private readonly bySession = new Map<string, { anchor: ScrollAnchor; message?: ChatMessage }>();

  remember(sessionKey: string, anchor: ScrollAnchor, messages: ChatMessage[]): void {
    const message = anchor.kind === "body" ? messages.find(({ id }) => id === anchor.id) : undefined;
    this.bySession.set(sessionKey, { anchor, message });
  }

  recall(sessionKey: string, messages: ChatMessage[]): ScrollAnchor {
    const { anchor = { kind: "bottom" }, message } = this.bySession.get(sessionKey) ?? {};
    if (anchor.kind !== "body" || !message) return anchor;
    return { ...anchor, id: findAgain(message, messages)?.id ?? anchor.id };
  }
}
