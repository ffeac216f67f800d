import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useEscape } from "@renderer/kit/use-escape";
import { useAppStore } from "@renderer/store/app-store";
import { discardQuestion } from "@renderer/store/interface/confirm-slice";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { splitAttachedFiles } from "@shared/chat/untrusted-data";
import { Send } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { useEditedText } from "./edited-text";
import styles from "./messages.module.css";

const EDIT_BOX_MAX_HEIGHT_PX = 192;

/** At the end of the user's own words, which the attached files follow. */
function focusAtEnd(box: HTMLTextAreaElement | null): void {
  if (!box) return;
  const end = splitAttachedFiles(box.value).text.length;
  box.focus();
  box.setSelectionRange(end, end);
}

interface MessageEditorProps {
  message: ChatMessage;
  /** It was open when its conversation was last on view. The focus belongs to the composer then. */
  isResumed: boolean;
  onClose(): void;
}

export function MessageEditor({ message, isResumed, onClose }: MessageEditorProps) {
  const { t } = useTranslation();
  const { text: editContent, type, forget } = useEditedText(message);
  const [sending, setSending] = useState(false);
  const [focused, setFocused] = useState(false);
  useEscape(leave, focused);

  function cancel() {
    forget();
    onClose();
  }

  async function leave() {
    const isKept = editContent === message.content;
    if (isKept || (await useAppStore.getState().requestConfirm(discardQuestion()))) cancel();
  }

  async function send() {
    const text = editContent.trim();
    if (sending) return;
    if (!text || text === message.content) return cancel();
    setSending(true);
    const sent = await useAppStore
      .getState()
      .editAndResend(message.id, text)
      .finally(() => setSending(false));
    if (sent) cancel();
  }

  function sendOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || isImeComposing(event)) return;
    event.preventDefault();
    event.stopPropagation();
    void send();
  }

  return (
    <fieldset className="w-4/5 min-w-0" onFocus={() => setFocused(true)} onBlur={() => setFocused(false)}>
      <textarea
        ref={isResumed ? undefined : focusAtEnd}
        className={cx("read", styles.saidEditor)}
        style={{ maxHeight: EDIT_BOX_MAX_HEIGHT_PX }}
        rows={1}
        aria-label={t("chat.message.editAndResend")}
        defaultValue={editContent}
        onInput={(event) => type(event.currentTarget.value)}
        onKeyDown={sendOnEnter}
      />
      <div className="mt-2 flex justify-end gap-2">
        <Button variant="bare" size="short" onClick={cancel}>
          {t("common.cancel")}
        </Button>
        <Button variant="primary" size="short" icon={Send} busy={sending} onClick={send}>
          {t("common.send")}
        </Button>
      </div>
    </fieldset>
  );
}
