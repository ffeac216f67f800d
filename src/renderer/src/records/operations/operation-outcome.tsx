import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import { SignInNotice } from "../sign-in-notice";
import { formErrorText, zolErrorText } from "../zol-error-message";

interface OperationOutcomeProps {
  workspaceId: string;
  error: string;
  /** What somebody else has changed, where the form can be saved on top of that. */
  overtakenBy: string[] | null;
  /** Whether the form can't be changed any more. */
  locked: boolean;
  /** Sends the same request again, where nobody knows whether it was saved. */
  onRepeat?(): void;
  conflictHint?: string;
  invalidHint?: string;
}

/** Why a request was not saved, and what the user can do. */
export function OperationOutcome({
  workspaceId,
  error,
  overtakenBy,
  locked,
  onRepeat,
  conflictHint,
  invalidHint,
}: OperationOutcomeProps) {
  const { t } = useTranslation();
  if (overtakenBy) return <Overtaken by={overtakenBy} />;
  // An answer that can't be read is "invalid", too, and may follow a write that was carried out.
  const hint = { invalid: onRepeat ? undefined : invalidHint, conflict: conflictHint }[error];
  return (
    <SignInNotice workspaceId={workspaceId} error={error}>
      <Notice
        variant={error === "invalid" ? "bad" : "warn"}
        action={
          onRepeat && (
            <Button size="short" onClick={onRepeat}>
              {t("workspaceOps.resume")}
            </Button>
          )
        }
      >
        {hint ?? t(onRepeat ? zolErrorText(error) : formErrorText(error))}
        {locked && (
          <span className="mt-1 block">{t(onRepeat ? "workspaceOps.locked" : "workspaceOps.refused")}</span>
        )}
      </Notice>
    </SignInNotice>
  );
}

const MAX_CHANGES = 6;
/** About as much as fits above the buttons. */
const LONG = 400;

/** Says that somebody else's change came first, and what that was; the form has taken it in. */
export function Overtaken({ by }: { by: string[] }) {
  const { t } = useTranslation();
  const names = by.slice(0, MAX_CHANGES).join("; ");
  return (
    <Notice variant="warn">
      {t("workspaceOps.overtaken")}
      {names && (
        <span
          className="scroll mt-1 block max-h-32 whitespace-pre-line"
          tabIndex={names.length > LONG ? 0 : undefined}
        >
          {t("workspaceOps.overtakenBy", { names })}
        </span>
      )}
    </Notice>
  );
}
