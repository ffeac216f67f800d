/*
 * Shows one import in a dialog, from opening its batch to saving its documents. The review object
 * made on the first render owns the batch and the busy and failed flags. The dialog and its
 * processing controls read them from the review's store, the panes get the batch handed down, and
 * what the user does goes back to the review, whose store then causes the next render.
 */
import { Button } from "@renderer/kit/button";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { Waiting } from "@renderer/kit/waiting";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { pointToUnfinished } from "@renderer/util/point-to-unfinished";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { IntakeRequest } from "../file-intake";
import { BatchPanes } from "./batch-panes";
import { createImportReview, type ImportReview } from "./import-review";
import { canSave, countItems, obstaclesTo } from "./review-items";

/** Takes one import from its documents to where they belong. */
export function IntakeWizard({ request }: { request: IntakeRequest }) {
  const { t } = useTranslation();
  // The initializer counts only for the first render, so the review stays bound to the first
  // request. Another import needs a new instance of this component, not just a changed prop.
  const [review] = useState(() => createImportReview(request));
  const { batch, busy, failed } = useStore(review.store);
  const closeRef = useFocusAfterBusy<HTMLButtonElement>(busy);
  // React runs the returned undo on unmount, which drops the listeners and the pending timer.
  // Should the effect run twice, the listeners are set up again, but the review starts its batch
  // only once.
  useEffect(() => review.open(), [review]);
  // Without a batch there is nothing to warn about. The list only feeds the notice below; whether
  // the save button works is asked of canSave.
  const obstacles = batch ? obstaclesTo(batch) : [];
  // Only a workspace reads documents, also those for the personal space.
  const hasReader = request.workspaceId !== PERSONAL_CONTENT_WORKSPACE_ID;

  // A running step locks the dialog and disables both buttons. On saving, pointToUnfinished looks
  // at the dialog first, and review.save runs only if that returns something falsy. The sign-in
  // notice waits until no step runs and at least one item counts as failed. Until the batch is
  // there, the status line tells the limits instead of the counts.
  return (
    <LongDialog
      title={t("intake.title")}
      line={t("intake.description")}
      closeLabel={t("workspaceContent.close")}
      onClose={() => void review.close()}
      firm
      locked={busy}
      large
      above={
        <>
          <ProcessingControls review={review} />
          {failed && (
            <Notice variant="bad">{t(hasReader ? "intake.error" : "files.tree.noWorkspaceHint")}</Notice>
          )}
          {batch && !busy && countItems(batch.items).failed > 0 && (
            <SignInNotice workspaceId={request.workspaceId} error="sign-in-again">
              {null}
            </SignInNotice>
          )}
        </>
      }
      below={
        obstacles.length > 0 && (
          <Notice variant="warn" className="my-3">
            {obstacles.map(({ text, files }) => (
              <span key={text} className="line-clamp-2">
                {t(text, { files })}
              </span>
            ))}
          </Notice>
        )
      }
      status={batch ? t("intake.counts", countItems(batch.items)) : t("intake.limits")}
      actions={
        <>
          <Button ref={closeRef} disabled={busy} onClick={() => review.close()}>
            {t("workspaceContent.close")}
          </Button>
          <Button
            variant="primary"
            disabled={busy || !batch || !canSave(batch)}
            onClick={({ currentTarget }) =>
              pointToUnfinished(currentTarget.closest<HTMLElement>(".dialog")) || review.save()
            }
          >
            {t(busy ? "intake.saving" : "intake.save")}
          </Button>
        </>
      }
    >
      {batch ? (
        <BatchPanes workspaceId={request.workspaceId} review={review} batch={batch} busy={busy} />
      ) : (
        <div className="body flex-1">
          {failed ? (
            <p className="quiet">{t("workspaceContent.loading")}</p>
          ) : (
            <Waiting>{t("workspaceContent.loading")}</Waiting>
          )}
        </div>
      )}
    </LongDialog>
  );
}

/**
 * Only an explicit false shows as manual, so the select stands on "ai" while the batch is still
 * loading. Pause needs an active batch, and resume one that is paused and not active, so the two
 * buttons never show together.
 */
function ProcessingControls({ review }: { review: ImportReview }) {
  const { t } = useTranslation();
  const { batch, busy } = useStore(review.store);
  return (
    <Toolbar>
      <Select<"ai" | "manual">
        aria-label={t("intake.processingMode")}
        disabled={busy || !batch}
        value={batch?.ai === false ? "manual" : "ai"}
        options={[
          { value: "ai", label: t("intake.ai") },
          { value: "manual", label: t("intake.manual") },
        ]}
        onChange={(mode) => void review.switchAi(mode === "ai")}
      />
      {batch?.active && (
        <Button disabled={busy} onClick={() => review.pause()}>
          {t("intake.pause")}
        </Button>
      )}
      {batch && !batch.active && batch.paused && (
        <Button disabled={busy} onClick={() => review.resume()}>
          {t("intake.resume")}
        </Button>
      )}
    </Toolbar>
  );
}
