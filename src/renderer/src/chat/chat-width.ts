import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import type { ChatWidth } from "@shared/chat/chat-width";

const MESSAGE_COLUMN_CLASS: Record<ChatWidth, string> = {
  normal: "message-column readable",
  full: "message-column",
};

export function messageColumnClass(width: ChatWidth): string {
  return MESSAGE_COLUMN_CLASS[width];
}

export function useChatWidth(): ChatWidth {
  return useAppStore((state) => effectiveSetting(state, "chatWidth"));
}
