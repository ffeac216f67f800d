import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { hasKeptTexts, keepTextOf, keptTextOf, useKeptTextOf } from "@renderer/util/kept-texts";
import { useState } from "react";

const KNOWN_BY_LENGTH = 80;

/** Where a conversation's edited messages are kept until they are sent or given up. */
function conversationKey(): string {
  const { sessionRuntimes, activeSessionRuntimeId, sessionState } = useAppStore.getState();
  const path = sessionRuntimes[activeSessionRuntimeId ?? ""]?.sessionPath ?? sessionState?.sessionFile;
  return `oru-desktop.edited-messages:${path}`;
}

/** A message gets a new id whenever it is read, so it is known by its words, and by how many lines follow with the same. */
function idOf({ id, content }: ChatMessage): string {
  const { messages } = useAppStore.getState();
  const later = messages.slice(messages.findIndex((line) => line.id === id) + 1);
  const twins = later.filter((line) => line.role === "user" && line.content === content).length;
  return `${twins} ${content.length} ${content.slice(0, KNOWN_BY_LENGTH)}`;
}

export function isBeingEdited(message: ChatMessage): boolean {
  const key = conversationKey();
  return hasKeptTexts(key) && keptTextOf(key, idOf(message)) !== undefined;
}

/** The message as the user rewrites it, and the function that forgets that. */
export function useEditedText(message: ChatMessage) {
  const [place] = useState(() => [conversationKey(), idOf(message)] as const);
  const [text, type] = useKeptTextOf(...place, message.content);
  return { text, type, forget: () => keepTextOf(...place, null) };
}
