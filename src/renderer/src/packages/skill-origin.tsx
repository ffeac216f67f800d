import { isRpcSkillPath } from "@shared/packages/skill-file";
import { useTranslation } from "react-i18next";

/** A skill's file, or that it has none. */
export function SkillOrigin({ path }: { path: string }) {
  const { t } = useTranslation();
  if (isRpcSkillPath(path)) return <span className="small quiet">{t("skills.providedByPlugin")}</span>;
  return <span className="code small quiet cut">{path}</span>;
}
