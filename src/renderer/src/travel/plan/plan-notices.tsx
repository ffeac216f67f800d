import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { PlanFlow, PlanNotice } from "./plan-flow";

const TEXTS: Record<PlanNotice["about"], TextKey> = {
  "item-saved": "tripWizard.saved",
  "change-removed": "tripDraft.changeRemoved",
  "draft-discarded": "tripDraft.discarded",
  "plan-saved": "tripDraft.approvedNotice",
  "confirmation-saved": "tripEvidence.confirmationSaved",
};

/** What came of the user's last actions. */
export function PlanNotices({ notice, evidenceSaved }: Pick<PlanFlow, "notice" | "evidenceSaved">) {
  const { t } = useTranslation();
  return (
    <>
      {notice && (
        <Notice variant="good">
          {t(TEXTS[notice.about], { version: notice.about === "plan-saved" ? notice.version : undefined })}
        </Notice>
      )}
      {evidenceSaved && <Notice variant="good">{t("bookingHistory.saved")}</Notice>}
    </>
  );
}

/** Leads to what is left to do for the bookings of approved plans. */
export function PendingWork({ onOpen }: { onOpen(): void }) {
  const { t } = useTranslation();
  return (
    <Notice
      variant="plain"
      slim
      action={
        <Button size="short" onClick={onOpen}>
          {t("tripOps.openWork")}
        </Button>
      }
    >
      {t("tripDraft.workContinues")}
    </Notice>
  );
}
