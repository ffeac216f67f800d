import type { ChatMessage } from "./chat-types";

// A line typed into the running turn stands last until the engine says it: the answer being written comes before it.

const endOfSaid = (messages: readonly ChatMessage[]) => messages.findLastIndex(({ unsaid }) => !unsaid) + 1;

export function withLines(messages: ChatMessage[], ...lines: ChatMessage[]): ChatMessage[] {
  return messages.toSpliced(endOfSaid(messages), 0, ...lines);
}

export function addedLines(messages: ChatMessage[], before: ChatMessage[]): ChatMessage[] {
  let kept = 0;
  while (messages.at(-1 - kept)?.unsaid && messages.at(-1 - kept) === before.at(-1 - kept)) kept++;
  return messages.slice(before.length - kept, messages.length - kept);
}
