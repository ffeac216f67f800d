/*
 * Turns the outcome fields of the store into notices: a failure, a conflict, a command whose fate
 * is unknown, or the receipt of one that was carried out. The button on an open command calls
 * `checkReceipt`, which either settles it or sets `unconfirmed`.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useTranslation } from "react-i18next";
import type { OwnedRecords, OwnedRecordsState } from "./owned-records";

interface WriteOutcomeProps {
  workspaceId: string;
  records: OwnedRecords;
  state: OwnedRecordsState;
}

/** What became of the last change, and the way to learn it where nobody knows. */
export function WriteOutcome({ workspaceId, records, state }: WriteOutcomeProps) {
  const { t } = useTranslation();
  // These do not exclude each other: a save that got no answer can leave the error "offline" and
  // an open request, and both are shown.
  const { draft, error, openRequest, saving, checking, unconfirmed, receipt } = state;
  // A conflict without a draft comes from archiving or restoring, hence its other text.
  // `openRequest` is set as soon as a command is sent, so the uncertain notice waits until
  // `saving` is over; otherwise it would flash up at each save.
  return (
    <>
      {error && error !== "conflict" && (
        <SignInNotice workspaceId={workspaceId} error={error}>
          <ZolErrorMessage error={error} ofForm={openRequest === null} />
        </SignInNotice>
      )}
      {error === "conflict" && (
        // Another member was first: here, no two commands ever share an id.
        <Notice variant="warn">
          {t(draft ? "workspaceContent.errors.conflict" : "zol.correctionConflict")}
        </Notice>
      )}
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
