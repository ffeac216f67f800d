import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useTranslation } from "react-i18next";
import type { OwnedRecords, OwnedRecordsState } from "./owned-records";

/** What became of the last change, and the way to learn it where nobody knows. */
export function WriteOutcome({ records, state }: { records: OwnedRecords; state: OwnedRecordsState }) {
  const { t } = useTranslation();
  const { error, openRequest, saving, checking, unconfirmed, receipt } = state;
  return (
    <>
      {error && <ZolErrorMessage error={error} />}
      {openRequest !== null && !saving && (
        <Notice
          variant="warn"
          action={
            <Button size="short" busy={checking} onClick={records.checkReceipt}>
              {t("familyOffice.checkReceipt")}
            </Button>
          }
        >
          {t("familyOffice.uncertainSave", { requestId: openRequest })}
          {unconfirmed && <span className="mt-1 block">{t("familyOffice.receiptUnconfirmed")}</span>}
        </Notice>
      )}
      {receipt && (
        <Notice variant="good">{t("familyOffice.savedRevision", { revision: receipt.revision })}</Notice>
      )}
    </>
  );
}
