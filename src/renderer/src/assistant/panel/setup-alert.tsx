import { openAgentSettings } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import type { KnownSetup } from "./use-setup";

interface SetupAlertProps extends Pick<KnownSetup, "credentials"> {
  error: NonNullable<KnownSetup["error"]>;
}

/** Why Sefa can't answer at all, and where to change that. */
export function SetupAlert({ error, credentials }: SetupAlertProps) {
  const { t } = useTranslation();
  return (
    <div className="grid justify-items-start gap-2">
      <Notice variant="bad">
        {error === "authentication" && credentials?.provider
          ? t("sefa.credentials.needed", { provider: credentials.provider })
          : t(`sefa.errors.${error}`)}
      </Notice>
      <Button size="short" onClick={() => void openAgentSettings()}>
        {t("sefa.openSettings")}
      </Button>
    </div>
  );
}
