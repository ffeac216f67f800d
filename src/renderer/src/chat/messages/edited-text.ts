import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { findAgain } from "@renderer/transcript/find-again";
import { keepTextOf, keptIdsOf, useKeptTextOf } from "@renderer/util/kept-texts";
import { useState } from "react";

const KNOWN_BY_LENGTH = 80;

/** Where a conversation's edited messages are kept until they are sent or given up. */
function conversationKey(): string {
  const { sessionRuntimes, activeSessionRuntimeId, sessionState } = useAppStore.getState();
  const path = sessionRuntimes[activeSessionRuntimeId ?? ""]?.sessionPath ?? sessionState?.sessionFile;
  return `oru-desktop.edited-messages:${path}`;
}

const idOf = ({ timestamp, content }: ChatMessage) =>
  `${timestamp} ${content.length} ${content.slice(0, KNOWN_BY_LENGTH)}`;

/** Read anew, a message has another id and may have another time. */
function keptIdOf(message: ChatMessage, key: string): string | undefined {
  return keptIdsOf(key).find((keptId) => {
    const edited = { ...message, id: "", timestamp: Number.parseFloat(keptId) };
    return idOf(edited) === keptId && findAgain(edited, useAppStore.getState().messages)?.id === message.id;
  });
}

export const isBeingEdited = (message: ChatMessage) => keptIdOf(message, conversationKey()) !== undefined;

/** The message as the user rewrites it, and the function that forgets that. */
export function useEditedText(message: ChatMessage) {
  const [place] = useState(() => {
    const key = conversationKey();
    return [key, keptIdOf(message, key) ?? idOf(message)] as const;
  });
  const [text, type] = useKeptTextOf(...place, message.content);
  return { text, type, forget: () => keepTextOf(...place, null) };
}
