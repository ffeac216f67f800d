import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import { zolErrorText } from "../zol-error-message";

interface OperationOutcomeProps {
  error: string;
  /** Whether the dialog can only be closed now. */
  locked: boolean;
  conflictHint?: string;
  invalidHint?: string;
}

/** Why a request was not saved, and what the user can do. */
export function OperationOutcome({ error, locked, conflictHint, invalidHint }: OperationOutcomeProps) {
  const { t } = useTranslation();
  const hint = { invalid: invalidHint, conflict: conflictHint }[error];
  return (
    <Notice variant={error === "invalid" ? "bad" : "warn"}>
      {hint ?? t(zolErrorText(error))}
      {locked && <span className="mt-1 block">{t("workspaceOps.locked")}</span>}
    </Notice>
  );
}
