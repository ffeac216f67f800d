/*
 * Draws a message that the user sent, with its images, its attached files and a row of actions.
 * The raw content is split into the text to read and the names of attached files, while copying
 * takes the raw content. Editing replaces the whole bubble by a MessageEditor until that calls
 * back to close. The flags on the props and on the message decide which actions are offered.
 */
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage, MessageAttachment } from "@renderer/transcript/chat-types";
import { splitAttachedFiles } from "@shared/chat/untrusted-data";
import { Download, FileText, GitBranch, ImageOff, Pencil, RotateCcw } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { ActionButton } from "./action-button";
import { isBeingEdited } from "./edited-text";
import { exportMessage, useCopyMessage } from "./message-actions";
import { MessageEditor } from "./message-editor";
import styles from "./messages.module.css";

interface UserMessageProps {
  message: ChatMessage;
  onRetry?(messageId: string): void;
  /**
   * Takes away editing, branching and export. Copy stays, and retry depends on onRetry and unsaid
   * alone.
   */
  readOnly?: boolean;
}

export function UserMessage({ message, onRetry, readOnly }: UserMessageProps) {
  const { t } = useTranslation();
  const { id, content, attachments = [], unsaid } = message;
  // The split is kept until the content changes, so opening or closing the editor doesn't parse it
  // again.
  const { text, fileNames } = useMemo(() => splitAttachedFiles(content), [content]);
  const { icon: copyIcon, copy } = useCopyMessage(content);
  // The function runs on the first render only, so an edit under way is taken up again when the
  // message is mounted, but not when it changes later. "asked" means that the button was pressed
  // just now, "resumed" that the edit was there before.
  const [editing, setEditing] = useState<"asked" | "resumed" | null>(() =>
    !readOnly && isBeingEdited(message) ? "resumed" : null,
  );
  const editButton = useRef<HTMLButtonElement>(null);

  // The edit button doesn't exist while the editor stands in its place. flushSync draws the bubble
  // again before the next line, else the ref would still be null and the keyboard focus would be
  // lost. preventScroll keeps the conversation where it is.
  function closeEditor() {
    flushSync(() => setEditing(null));
    editButton.current?.focus({ preventScroll: true });
  }

  // Returns only after all hooks have run, because their order must be the same with and without
  // the editor.
  if (editing)
    return <MessageEditor message={message} isResumed={editing === "resumed"} onClose={closeEditor} />;
  return (
    <>
      <div className={styles.saidBubble}>
        {attachments.length + fileNames.length > 0 && (
          <Attachments images={attachments} fileNames={fileNames} />
        )}
        {text && <p className="read">{text}</p>}
      </div>
      {/* A double click sends or branches once. */}
      <div className={styles.messageActions} onClickCapture={ignoreSecondClick}>
        <ActionButton icon={copyIcon} title={t("common.copy")} onClick={copy} />
        {/* The session doesn't hold a waiting message yet. */}
        {!readOnly && !unsaid && (
          <>
            <ActionButton
              ref={editButton}
              icon={Pencil}
              title={t("chat.message.editAndResend")}
              onClick={() => setEditing("asked")}
            />
            <ActionButton
              icon={GitBranch}
              title={t("chat.message.branchFromHere")}
              onClick={() => useAppStore.getState().branchFromMessage(id)}
            />
          </>
        )}
        {onRetry && !unsaid && (
          <ActionButton icon={RotateCcw} title={t("common.retry")} onClick={() => onRetry(id)} />
        )}
        {!readOnly && (
          <ActionButton icon={Download} title={t("common.export")} onClick={() => exportMessage(message)} />
        )}
      </div>
    </>
  );
}

/**
 * An image without data gets a placeholder that still carries its name for the tooltip and for
 * screen readers. Keys are indexes, so two attachments of the same name don't clash.
 */
function Attachments({ images, fileNames }: { images: MessageAttachment[]; fileNames: string[] }) {
  return (
    <div className="flex min-w-0 flex-wrap items-end gap-2 py-1">
      {images.map(({ name, mimeType, data }, index) =>
        data ? (
          <img
            key={index}
            className={styles.saidImage}
            src={`data:${mimeType};base64,${data}`}
            alt={name}
            data-tooltip={name}
          />
        ) : (
          <span key={index} className={styles.saidImage} role="img" aria-label={name} data-tooltip={name}>
            <ImageOff className="icon" />
          </span>
        ),
      )}
      {fileNames.map((name, index) => (
        <span key={index} className={styles.saidFile} data-tooltip={name}>
          <FileText className="icon text-dim" />
          <span className="cut">{name}</span>
        </span>
      ))}
    </div>
  );
}
