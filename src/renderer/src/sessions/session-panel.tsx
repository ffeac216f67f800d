import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function SessionPanel() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="session-panel" name={t("calm.allConversations")} />;
}
