import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function SkillsPanel() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="skills-panel" name={t("calm.skills")} />;
}
