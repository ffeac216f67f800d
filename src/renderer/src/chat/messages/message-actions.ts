import { useCopyFeedback } from "@renderer/markdown/code/copy-button";
import { useAppStore } from "@renderer/store/app-store";
import { picturesOf } from "@renderer/store/chat/pictures";
import { engineErrorText, systemLine } from "@renderer/store/chat/system-lines";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { copyText } from "@renderer/util/clipboard";
import { errorMessage } from "@shared/util/errors";

const COPIED_MS = 2000;

export function useCopyMessage(content: string) {
  const { icon, label, confirm } = useCopyFeedback(COPIED_MS);
  return { icon, label, copy: async () => (await copyText(content)) && confirm() };
}

/** Sends a prompt again, with its pictures. */
export async function retryMessage(messageId: string): Promise<void> {
  const { messages, sendPrompt, addMessage } = useAppStore.getState();
  const message = messages.find(({ id }) => id === messageId);
  if (message?.role !== "user") return;
  try {
    await sendPrompt(message.content, picturesOf(message));
  } catch (error) {
    addMessage(systemLine(engineErrorText(errorMessage(error))));
  }
}

export function exportFileName({ role, timestamp }: ChatMessage): string {
  const time = new Date(timestamp || Date.now());
  const joined = (...parts: number[]) => parts.map((part) => String(part).padStart(2, "0")).join("-");
  const day = joined(time.getFullYear(), time.getMonth() + 1, time.getDate());
  const clock = joined(time.getHours(), time.getMinutes(), time.getSeconds());
  return `oru-${role === "assistant" ? "desktop" : role}-${day}T${clock}.md`;
}

export function exportMessage(message: ChatMessage): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(new Blob([message.content], { type: "text/markdown" }));
  link.download = exportFileName(message);
  link.click();
  URL.revokeObjectURL(link.href);
}
