import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { useTranslation } from "react-i18next";

function startAgain(): void {
  requestComposerFocus();
  void useAppStore.getState().startOru();
}

/** Why the engine didn't start, in the host's words: they also say how to install it. */
export function StartFailure() {
  const { t } = useTranslation();
  const reason = useAppStore((state) => state.oruStatus === "error" && state.oruError);
  if (!reason) return null;

  const retry = (
    <LinkButton className="flex-none font-medium" onClick={startAgain}>
      {t("common.retry")}
    </LinkButton>
  );
  return (
    <Notice className="mb-4 whitespace-pre-wrap" action={retry}>
      {reason}
    </Notice>
  );
}
