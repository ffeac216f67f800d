import { useContextMenu } from "@renderer/kit/context-menu";
import { buildMessageContextMenu } from "@renderer/kit/text-context-menus";
import { useAppStore } from "@renderer/store/app-store";
import { markedMarkup } from "@renderer/util/marked-range";
import { Square } from "lucide-react";
import { type MouseEvent, memo, type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { ToolResultMessage } from "../tools/tool-result-message";
import { ApproachedContext } from "./action-button";
import { AssistantMessage } from "./assistant-message";
import type { PreparedMessage } from "./message-grouping";
import styles from "./messages.module.css";
import { UserMessage } from "./user-message";

interface MessageBubbleProps {
  message: PreparedMessage;
  onRetry?(messageId: string): void;
  /** Inside a group that carries the one header. */
  hideModelHeader?: boolean;
  readOnly?: boolean;
  /** While the answer is being written: what stands above its prose. */
  live?: ReactNode;
}

export const MessageBubble = memo(function MessageBubble({
  message,
  onRetry,
  hideModelHeader,
  readOnly,
  live,
}: MessageBubbleProps) {
  const { show, ContextMenuComponent } = useContextMenu();
  const [approached, setApproached] = useState(false);
  const { id, role, content, stopped } = message;
  if (role === "system") return <p className={styles.systemLine}>{content}</p>;

  function showMenu(event: MouseEvent) {
    // The edit box keeps the page's own menu, which cuts and pastes.
    if (event.target instanceof HTMLTextAreaElement) return;
    // The user's own words are shown as they were typed, and are no markup.
    const markup = role === "assistant" ? markedMarkup() : "";
    const addToNotes = (text: string) =>
      useAppStore.getState().startNoteFromText(text, undefined, id, markup);
    show(event, buildMessageContextMenu(content, addToNotes));
  }

  const isUser = role === "user";
  return (
    <article
      className={isUser ? styles.said : undefined}
      data-scroll-anchor={isUser ? id : undefined}
      aria-busy={live ? true : undefined}
      onContextMenu={live ? undefined : showMenu}
      onPointerOver={() => setApproached(true)}
      onFocus={() => setApproached(true)}
    >
      <ApproachedContext value={approached}>
        {isUser && <UserMessage message={message} onRetry={onRetry} readOnly={readOnly} />}
        {role === "assistant" && (
          <AssistantMessage
            message={message}
            hideModelHeader={hideModelHeader}
            readOnly={readOnly}
            live={live}
          />
        )}
      </ApproachedContext>
      {role === "toolResult" && <ToolResultMessage message={message} />}
      {stopped && <StoppedNotice />}
      {ContextMenuComponent}
    </article>
  );
});

export function StoppedNotice() {
  const { t } = useTranslation();
  return (
    <p className={styles.stoppedNotice}>
      <Square className="icon tiny" />
      {t("chat.message.stopped")}
    </p>
  );
}
