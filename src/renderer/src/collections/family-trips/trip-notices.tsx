import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { zolErrorText } from "@renderer/records/zol-error-message";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { TripChanges } from "./use-trip-changes";

const errorText = (error: string): TextKey =>
  error === "conflict" ? "workspaceContent.errors.conflict" : zolErrorText(error);

/** What became of the last change. */
export function TripNotices({ changes }: { changes: TripChanges }) {
  const { t } = useTranslation();
  const { pending, busy, error, done, check } = changes;
  return (
    <>
      {pending && (
        <Notice
          variant="warn"
          action={
            <Button size="short" busy={busy} onClick={check}>
              {t("familyTravel.checkReceipt")}
            </Button>
          }
        >
          {t("familyTravel.pending", { requestId: pending.requestId })}
        </Notice>
      )}
      {error && <Notice variant="bad">{t(errorText(error))}</Notice>}
      {done && <Notice variant="good">{t(done)}</Notice>}
    </>
  );
}
