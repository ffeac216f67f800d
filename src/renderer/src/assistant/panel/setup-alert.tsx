import { openAppView } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import type { CopilotErrorCode } from "@shared/assistant/copilot";
import { useTranslation } from "react-i18next";

/** Why Sefa can't answer at all, and where to change that. */
export function SetupAlert({ error }: { error: CopilotErrorCode }) {
  const { t } = useTranslation();
  return (
    <div className="grid justify-items-start gap-2">
      <Notice variant="bad">{t(`sefa.errors.${error}`)}</Notice>
      <Button size="short" onClick={() => void openAppView("settings")}>
        {t("sefa.openSettings")}
      </Button>
    </div>
  );
}
