import { Button, LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { SaveOriginalButton } from "@renderer/records/save-original-button";
import type { IntakeItem, SavedDocument } from "@shared/intake/intake-batch";
import { useTranslation } from "react-i18next";
import { mayLeadToUpdates } from "./review-items";

interface SavedItemProps {
  workspaceId: string;
  item: IntakeItem;
  saved: SavedDocument;
  onReindex(): void;
  /** Absent where it has to wait. */
  onOpenDestination: (() => void) | undefined;
  onReviewUpdates(recordId: string): void;
}

/** What can be done with a document once it is filed. */
export function SavedItem({
  workspaceId,
  item,
  saved,
  onReindex,
  onOpenDestination,
  onReviewUpdates,
}: SavedItemProps) {
  const { t } = useTranslation();
  const reference = "reference" in saved ? saved.reference : undefined;
  return (
    <div className="grid gap-3">
      {saved.indexState === "ready" ? (
        <Notice variant="good">{t("intake.saved")}</Notice>
      ) : (
        <Notice variant="warn" action={<LinkButton onClick={onReindex}>{t("intake.retryIndex")}</LinkButton>}>
          {t("intake.indexFailed")}
        </Notice>
      )}
      <Toolbar>
        {onOpenDestination && <Button onClick={onOpenDestination}>{t("intake.openResult")}</Button>}
        {reference && mayLeadToUpdates(item) && (
          <Button onClick={() => onReviewUpdates(reference.recordId)}>{t("intake.reviewUpdates")}</Button>
        )}
        {reference && <SaveOriginalButton workspaceId={workspaceId} reference={reference} />}
      </Toolbar>
    </div>
  );
}
