import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function SettingsPanel() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="settings-panel" name={t("calm.settings")} />;
}
