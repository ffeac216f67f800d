import type { ChatMessage } from "./chat-types";

/** Messages that the engine gave no id get a new one with every load, and are known again by what they say, and when. */
export function findAgain(wanted: ChatMessage, messages: ChatMessage[]): ChatMessage | undefined {
  const twins = messages.filter(({ role, content }) => role === wanted.role && content === wanted.content);
  const distance = ({ id, timestamp }: ChatMessage) =>
    id === wanted.id ? -1 : Math.abs(timestamp - wanted.timestamp);
  return twins.sort((a, b) => distance(a) - distance(b))[0];
}
