import { useCopyFeedback } from "@renderer/markdown/code/copy-button";
import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { copyText } from "@renderer/util/clipboard";
import { t } from "@shared/i18n/translate";

const COPIED_MS = 2000;
const BRANCH_EXCERPT_CHARS = 100;

export function useCopyMessage(content: string) {
  const { icon, label, confirm } = useCopyFeedback(COPIED_MS);
  return { icon, label, copy: async () => (await copyText(content)) && confirm() };
}

export function noteBranch({ content }: ChatMessage): void {
  const excerpt =
    content.length > BRANCH_EXCERPT_CHARS ? `${content.slice(0, BRANCH_EXCERPT_CHARS)}...` : content;
  const timestamp = Date.now();
  useAppStore.getState().addMessage({
    id: `branch-${timestamp}`,
    role: "system",
    content: t("chat.message.branchedFrom", { excerpt }),
    timestamp,
  });
}

/** Sends a prompt's text again, without its images. */
export async function retryMessage(messageId: string): Promise<void> {
  const { messages, sendPrompt } = useAppStore.getState();
  const message = messages.find(({ id }) => id === messageId);
  if (message?.role === "user") await sendPrompt(message.content);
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
