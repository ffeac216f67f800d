import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { formErrorText, zolErrorText } from "@renderer/records/zol-error-message";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { TripChanges } from "./use-trip-changes";

function errorText(error: string, isOpen: boolean): TextKey {
  if (error === "conflict") return "workspaceContent.errors.conflict";
  return isOpen ? zolErrorText(error) : formErrorText(error);
}

/** What somebody else has changed, in words. */
function ChangedMeanwhile({ names }: { names: string[] }) {
  const { t } = useTranslation();
  if (names.length === 0) return null;
  return <span className="mt-1 block">{t("workspaceOps.overtakenBy", { names: names.join("; ") })}</span>;
}

interface OvertakenPlanProps {
  names: string[];
  /** Takes the saved version into the edits. */
  onContinue?(): void;
}

/** Somebody else has saved the trip since the edits began. */
export function OvertakenPlan({ names, onContinue }: OvertakenPlanProps) {
  const { t } = useTranslation();
  return (
    <Notice
      variant="warn"
      action={
        <Button size="short" disabled={!onContinue} onClick={onContinue}>
          {t("familyOffice.continueFromVersion")}
        </Button>
      }
    >
      {t("familyTravel.overtaken")}
      <ChangedMeanwhile names={names} />
    </Notice>
  );
}

interface TripNoticesProps {
  workspaceId: string;
  changes: TripChanges;
  /** The trip has unsaved changes. */
  edited?: boolean;
  /** What had been changed elsewhere when the last change was refused for that. */
  changedMeanwhile?: string[];
}

/** What became of the last change. */
export function TripNotices({
  workspaceId,
  changes,
  edited = false,
  changedMeanwhile = [],
}: TripNoticesProps) {
  const { t } = useTranslation();
  const { pending, busy, error, done, check } = changes;
  // Nobody should take unsaved changes for saved ones.
  const holds = edited === (done === "familyTravel.saveAssignment");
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
      {error && (
        <SignInNotice workspaceId={workspaceId} error={error}>
          <Notice variant="bad">
            {t(errorText(error, pending !== null))}
            {error === "conflict" && <ChangedMeanwhile names={changedMeanwhile} />}
          </Notice>
        </SignInNotice>
      )}
      {done && holds && <Notice variant="good">{t(done)}</Notice>}
    </>
  );
}
