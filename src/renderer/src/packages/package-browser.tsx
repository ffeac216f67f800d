import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function PackageBrowser() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="package-browser" name={t("calm.plugins")} />;
}
