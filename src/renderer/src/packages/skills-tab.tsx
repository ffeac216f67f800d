import { Badge } from "@renderer/kit/badge";
import { EmptyState } from "@renderer/kit/empty-state";
import { Item, Items } from "@renderer/kit/item";
import { useAppStore } from "@renderer/store/app-store";
import { Puzzle } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { SkillOrigin } from "./skill-origin";

const SKILL_SOURCE_STYLE = { global: "tone", project: "good", package: "special", cli: "warn" } as const;

export const SkillsTab = memo(function SkillsTab() {
  const { t } = useTranslation();
  const skills = useAppStore((state) => state.installedSkills);
  if (skills.length === 0) {
    return (
      <EmptyState icon={Puzzle} title={t("skills.emptyTitle")}>
        {t("skills.emptyHint")}
      </EmptyState>
    );
  }
  return (
    <Items roomy>
      {skills.map(({ name, description, path, source }) => (
        <Item
          key={path}
          icon={Puzzle}
          title={name}
          beside={<Badge variant={SKILL_SOURCE_STYLE[source]}>{t(`status.scope.${source}`)}</Badge>}
        >
          {description && <p className="soft wrap-anywhere">{description}</p>}
          <SkillOrigin path={path} />
        </Item>
      ))}
    </Items>
  );
});
