import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function DiagnosticsPanel() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="diagnostics-panel" name={t("calm.diagnostics")} />;
}
