/*
 * Lays out the composer's row of controls: permission mode, attaching, voice input and sending,
 * plus notes, file search, council and model controls that appear only under certain conditions.
 * The row keeps no state of its own. What it shows comes from the app store, the attachment store
 * and its props, and a press calls a store action or a method of the `composer` passed in.
 * Council, stop and send go through `fromTextBox`, which puts the focus back into the text box.
 */
import { FaultGuard } from "@renderer/kit/fault-guard";
import { exceptSecondClick, onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { useRunningMode } from "@renderer/permissions/use-running-mode";
import { useAppStore } from "@renderer/store/app-store";
import { isCouncilBusy } from "@renderer/store/council/council-run";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { VoiceMicButton } from "@renderer/voice/voice-mic-button";
import { ArrowUp, FileSearch, NotebookPen, Paperclip, Square, Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { handleAttachFile } from "./attachments/attach-files";
import { useAttachments } from "./attachments/attachment-store";
import styles from "./composer.module.css";
import { ComposerPermissionMenu } from "./pickers/composer-permission-menu";
import { ModelSelector } from "./pickers/model-selector";
import { ThinkingLevelSelector } from "./pickers/thinking-level-selector";
import type { Composer } from "./use-composer";

/**
 * Read at the moment of use instead of subscribed to, which is enough for actions such as
 * `setNotePickerOpen`. Values that the row shows have to go through `useAppStore` with a selector,
 * or it would miss their changes.
 */
const store = useAppStore.getState;

interface ActionRowProps {
  composer: Composer;
  /**
   * Blocks attaching, voice input and sending, and takes the model and thinking selectors out of
   * the row. Stop doesn't look at it, so a running answer can still be ended.
   */
  disabled: boolean;
  isStreaming: boolean;
}

export function ActionRow({ composer, disabled, isStreaming }: ActionRowProps) {
  const { t } = useTranslation();
  const technical = useConversationPresentation((state) => state.technicalDetails);
  // Its command and shortcut work without the details, too.
  const choosesModel = useAppStore((state) => state.modelPickerOpen);
  const mode = useAppStore((state) => state.settings?.permissionMode);
  const runningMode = useRunningMode();
  // Handed to the guards of both selectors as `resetKey`, so that they get a new key when the
  // model changes.
  const model = useAppStore((state) => state.sessionState?.model);
  // A started engine loads its session, which moves the composer and would cut a recording off.
  const isStarting = useAppStore((state) => state.oruStatus === "starting");
  // The count is of batches, not files: with two of them open it goes 2, 1, 0, and send stays
  // disabled until it reaches 0.
  const isReading = useAttachments((state) => state.pendingReads > 0);

  /** After a press the user goes on writing. */
  const fromTextBox = (action: () => unknown) => () => {
    // The focus moves before the action runs, so an action that sets the focus itself has the last
    // word. Without a mounted text box the action still runs.
    composer.textBox.current?.focus();
    action();
  };

  return (
    <div className={styles.composerActions}>
      <FaultGuard shape="control">
        <ComposerPermissionMenu value={mode} running={runningMode} onChange={store().setPermissionMode} />
      </FaultGuard>
      <IconButton
        icon={Paperclip}
        size="short"
        label={t("common.attachFile")}
        disabled={disabled}
        onClick={handleAttachFile}
      />
      <FaultGuard shape="control">
        <VoiceMicButton dictation={composer.dictation} disabled={disabled || isStarting} />
      </FaultGuard>
      {technical && (
        <>
          <IconButton
            icon={NotebookPen}
            size="short"
            label={t("chat.insertNote.ariaLabel")}
            tooltip={t("chat.insertNote.titleWithShortcut")}
            onClick={() => store().setNotePickerOpen(true)}
          />
          <IconButton
            icon={FileSearch}
            size="short"
            label={t("chat.searchWorkspace.ariaLabel")}
            tooltip={t("chat.searchWorkspace.titleWithShortcut")}
            onClick={() => store().toggleFileSearch()}
          />
          <CouncilButton onClick={fromTextBox(composer.planWithCouncil)} />
        </>
      )}
      <div className={styles.composerActionsEnd}>
        {(technical || choosesModel) && !disabled && (
          <FaultGuard shape="control" resetKey={model}>
            <ModelSelector compact />
          </FaultGuard>
        )}
        {technical && !disabled && (
          <FaultGuard shape="control" resetKey={model}>
            <ThinkingLevelSelector className={styles.composerDivided} />
          </FaultGuard>
        )}
        {/* Each takes the place of the other, where the rest of a double click would undo the first. */}
        {isStreaming ? (
          <IconButton
            icon={Square}
            variant="stop"
            label={t("chat.stopButton.ariaLabel")}
            tooltip={t("chat.stopButton.titleWithShortcut")}
            onClick={exceptSecondClick(fromTextBox(store().abort))}
          />
        ) : (
          <IconButton
            icon={ArrowUp}
            variant="send"
            label={t("chat.sendButton.ariaLabel")}
            tooltip={t("chat.sendButton.titleWithShortcut")}
            disabled={disabled || isReading}
            onClick={onFirstClick(fromTextBox(composer.handleSend))}
          />
        )}
      </div>
    </div>
  );
}

function CouncilButton({ onClick }: { onClick(): void }) {
  const { t } = useTranslation();
  const offered = useAppStore((state) => state.settings?.council?.enabled);
  const running = useAppStore((state) => state.oruStatus === "running");
  // Either a streaming answer or a busy council run disables the button, even while the engine is
  // running.
  const busy = useAppStore((state) => state.isStreaming || isCouncilBusy(state.councilRun));
  // Stands below the hooks, since React needs them called in the same order on each render.
  // Settings that aren't there yet hide the button, too.
  if (!offered) return null;
  return (
    <IconButton
      icon={Users}
      size="short"
      label={t("chat.council.planWithCouncil")}
      tooltip={running ? undefined : t("chat.council.startEngineFirst")}
      disabled={!running || busy}
      onClick={onClick}
    />
  );
}
