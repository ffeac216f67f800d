import { FaultGuard } from "@renderer/kit/fault-guard";
import { useAppStore } from "@renderer/store/app-store";
import { SubagentProgress } from "@renderer/subagents/subagent-progress";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { Paperclip } from "lucide-react";
import { memo, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { ActionRow } from "./action-row";
import { handlePaste } from "./attachments/attach-pasted";
import { AttachmentTray } from "./attachments/attachment-tray";
import { useFileDrop } from "./attachments/use-file-drop";
import styles from "./composer.module.css";
import { draftKey, isComposerDisabled } from "./composer-state";
import { CompletionPopup } from "./popups/completion-popup";
import { useComposer } from "./use-composer";

interface ChatInputProps {
  /** Files dropped anywhere on this element are attached. */
  dropZoneRef: RefObject<HTMLElement | null>;
}

/** The box in which the user writes to the agent. Each workspace gets one of its own, with its own draft. */
export const ChatInput = memo(function ChatInput({ dropZoneRef }: ChatInputProps) {
  const workspaceId = useAppStore(draftKey);
  return (
    <>
      <FaultGuard shape="line">
        <SubagentProgress key={workspaceId} />
      </FaultGuard>{" "}
      <FaultGuard
        key={workspaceId}
        shape="line"
        className="pointer-events-auto rounded-sheet border border-border bg-app px-4"
      >
        <WorkspaceComposer workspaceId={workspaceId} dropZoneRef={dropZoneRef} />
      </FaultGuard>
    </>
  );
});

function WorkspaceComposer({ workspaceId, dropZoneRef }: ChatInputProps & { workspaceId: string }) {
  const { t } = useTranslation();
  const disabled = useAppStore(isComposerDisabled);
  const isStreaming = useAppStore((state) => state.isStreaming);
  const unsavedFile = useAppStore((state) => (state.editorDirty ? state.previewTarget?.name : undefined));
  const composer = useComposer(workspaceId);
  const { completions } = composer;
  const isDragging = useFileDrop(dropZoneRef) && !disabled;

  const invitation = t("chat.composer.placeholderIdle", { agent: AGENT_LABEL });
  function placeholder() {
    if (disabled) return t("chat.composer.placeholderNotRunning", { agent: AGENT_LABEL });
    return isStreaming ? t("chat.composer.placeholderSteering") : invitation;
  }

  return (
    <div className={styles.composer} data-composer data-dragging={isDragging || undefined}>
      {isDragging && (
        <p className={styles.composerDropHint}>
          <Paperclip className="icon" />
          {t("chat.attach.dropHint")}
        </p>
      )}
      <CompletionPopup completions={completions} />
      <AttachmentTray />
      <textarea
        ref={composer.textBox}
        className="peer read"
        rows={1}
        aria-label={invitation}
        placeholder={placeholder()}
        disabled={disabled}
        onInput={composer.onInput}
        onKeyDown={composer.onKeyDown}
        onSelect={completions.followCaret}
        onBlur={completions.close}
        onPaste={handlePaste}
        {...completions.fieldProps}
      />
      {unsavedFile && (
        <p className="hint warn px-2 peer-placeholder-shown:hidden">
          {t("chat.composer.unsavedEditor", { fileName: unsavedFile })}
        </p>
      )}
      <ActionRow composer={composer} disabled={disabled} isStreaming={isStreaming} />
    </div>
  );
}
