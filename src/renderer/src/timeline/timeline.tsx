import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function Timeline() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="timeline" name={t("calm.timeline")} />;
}
