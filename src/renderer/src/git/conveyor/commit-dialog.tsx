import { Button } from "@renderer/kit/button";
import { FormDialog } from "@renderer/kit/form-dialog";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { TextFull } from "@renderer/kit/text-full";
import { useAppStore } from "@renderer/store/app-store";
import { GIT_COMMIT_MESSAGE_CONFIG } from "@shared/git/types";
import { Sparkles } from "lucide-react";
import { type KeyboardEvent, useId, useRef } from "react";
import { useTranslation } from "react-i18next";
import { commitDialogHasContent } from "./conveyor-rules";
import { NewFiles } from "./new-files";
import type { CommitDraft, useCommitDialog } from "./use-commit-dialog";

const SUGGESTION_FAILURES = {
  "timed-out": "conveyor.draft.timedOut",
  "engine-unavailable": "conveyor.draft.engineUnavailable",
  "generation-failed": "conveyor.draft.failed",
} as const;

export function CommitDialog({
  draft,
  dialog,
}: {
  draft: CommitDraft;
  dialog: ReturnType<typeof useCommitDialog>;
}) {
  const { t } = useTranslation();
  const messageId = useId();
  const messageRef = useRef<HTMLTextAreaElement>(null);
  const { suggestion, stagedAlong, changedSince } = dialog;
  const unsavedFile = useAppStore((state) => (state.editorDirty ? state.previewTarget?.name : undefined));
  const generating = suggestion === "generating";
  const missingMessage = draft.message.trim() ? undefined : t("conveyor.errors.commitMessageRequired");
  const missing = commitDialogHasContent(draft) ? missingMessage : t("conveyor.errors.chooseNewFiles");

  function suggest() {
    messageRef.current?.focus();
    void dialog.requestSuggestion();
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey) || isImeComposing(event)) return;
    event.preventDefault();
    event.stopPropagation();
    dialog.submit();
  }

  return (
    <FormDialog
      firm
      title={t(draft.pushAfter ? "conveyor.commitAndPush" : "conveyor.dialog.commitTitle")}
      closeLabel={t("conveyor.dialog.closeAriaLabel")}
      submitLabel={t(draft.pushAfter ? "conveyor.commitAndPush" : "conveyor.commit")}
      submitTooltip={missing}
      invalid={missing !== undefined}
      onSubmit={dialog.submit}
      onClose={dialog.close}
    >
      <div>
        <div className="lineup">
          <label className="label fill" htmlFor={messageId}>
            {t("conveyor.dialog.commitMessageLabel")}
          </label>
          <Button
            variant="bare"
            size="short"
            icon={Sparkles}
            data-tooltip={t("conveyor.draft.suggestTitle")}
            busy={generating}
            disabled={generating}
            onClick={suggest}
          >
            {t("conveyor.draft.suggest")}
          </Button>
        </div>
        <textarea
          ref={messageRef}
          id={messageId}
          className="field read"
          rows={5}
          maxLength={GIT_COMMIT_MESSAGE_CONFIG.maxMessageLength}
          placeholder={generating ? t("conveyor.draft.generating") : undefined}
          value={draft.message}
          data-autofocus
          onChange={(event) => dialog.type(event.target.value)}
          onKeyDown={onKeyDown}
        />
        <TextFull value={draft.message} maxLength={GIT_COMMIT_MESSAGE_CONFIG.maxMessageLength} />
        {suggestion !== "idle" && !generating && (
          <p className="hint bad" role="alert">
            {t(SUGGESTION_FAILURES[suggestion])}
          </p>
        )}
      </div>
      {draft.newFiles.length > 0 && (
        <NewFiles
          newFiles={draft.newFiles}
          chosenNewFiles={draft.chosenNewFiles}
          onToggle={dialog.toggleNewFile}
        />
      )}
      {changedSince.length > 0 && (
        <p className="hint warn wrap-anywhere" role="status">
          {t("conveyor.dialog.changedSince", { files: changedSince.join(", ") })}
        </p>
      )}
      {stagedAlong > 0 && (
        <p className="hint warn">{t("conveyor.dialog.stagedAlong", { count: stagedAlong })}</p>
      )}
      {draft.newFilesUnseen > 0 && (
        <p className="hint warn">{t("conveyor.dialog.newFilesUnseen", { count: draft.newFilesUnseen })}</p>
      )}
      {unsavedFile && (
        <p className="hint warn">{t("conveyor.dialog.unsavedEditor", { fileName: unsavedFile })}</p>
      )}
      {draft.stagedLeftOut > 0 && (
        <p className="hint warn">{t("conveyor.dialog.stagedLeftOut", { count: draft.stagedLeftOut })}</p>
      )}
    </FormDialog>
  );
}
