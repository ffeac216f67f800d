import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { zolErrorText } from "@renderer/records/zol-error-message";
import { useTranslation } from "react-i18next";

interface ReadFailureProps {
  error: string;
  connect(): void;
  retry(): void;
}

/** Why the records of the workspace can't be read, and what helps. */
export function ReadFailure({ error, connect, retry }: ReadFailureProps) {
  const { t } = useTranslation();
  // To sign in again, the header has a button.
  const action =
    error !== "sign-in-again" &&
    (error === "access-denied" ? (
      <Button size="short" onClick={connect}>
        {t("zol.connect")}
      </Button>
    ) : (
      <Button size="short" onClick={retry}>
        {t("workspaceHub.retry")}
      </Button>
    ));
  return (
    <Notice variant="warn" className="mb-6" action={action}>
      {t(zolErrorText(error))}
    </Notice>
  );
}
