import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { zolErrorText } from "@renderer/records/zol-error-message";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { TripChanges } from "./use-trip-changes";

/** In words about what the user has typed, which is still there. */
const ERRORS = new Map<string, TextKey>([
  ["conflict", "workspaceContent.errors.conflict"],
  ["offline", "workspaceContent.errors.offline"],
]);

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
      {error && <Notice variant="bad">{t(ERRORS.get(error) ?? zolErrorText(error))}</Notice>}
      {done && <Notice variant="good">{t(done)}</Notice>}
    </>
  );
}
