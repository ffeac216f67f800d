/*
 * Turns the chat width setting into the class of the message column, so that whatever uses both
 * functions follows one setting.
 */
import { cx } from "@renderer/kit/class-names";
import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import type { ChatWidth } from "@shared/chat/chat-width";
import styles from "./chat-panel.module.css";

/**
 * The Record type demands an entry for each width, so a new one fails to compile until it has its
 * class.
 */
const MESSAGE_COLUMN_CLASS: Record<ChatWidth, string | undefined> = {
  normal: cx(styles.messageColumn, styles.readable),
  full: styles.messageColumn,
};

export function messageColumnClass(width: ChatWidth): string | undefined {
  return MESSAGE_COLUMN_CLASS[width];
}

export function useChatWidth(): ChatWidth {
  return useAppStore((state) => effectiveSetting(state, "chatWidth"));
}
