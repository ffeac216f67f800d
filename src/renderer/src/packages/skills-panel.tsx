/*
 * Shows the installed skills, grouped by source, beside the details of the selected one. The
 * groups and the selection are both derived from the store's flat list, so a reload brings the two
 * sides up to date together.
 */
import { Badge } from "@renderer/kit/badge";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { ListDetail } from "@renderer/kit/list-detail";
import { ToolHead } from "@renderer/kit/tool-page";
import { useAppStore } from "@renderer/store/app-store";
import type { SkillInfo } from "@shared/packages/types";
import { RefreshCw, Sparkles } from "lucide-react";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { SkillDetail } from "./skill-detail";
import { useEngineLoad } from "./use-engine-load";

/**
 * Gives the order of the sections and also decides what is listed: a skill from any other source
 * would count in the badge but appear in no section. Each value completes a translation key as
 * well.
 */
const SOURCE_ORDER = ["project", "global", "package", "cli"] as const;

function groupBySource(skills: SkillInfo[]) {
  const groups = SOURCE_ORDER.map((source) => ({
    source,
    members: skills.filter((skill) => skill.source === source),
  }));
  // Leaves no heading without entries: with skills from project and package only, two of the four
  // groups remain, still in that order.
  return groups.filter(({ members }) => members.length > 0);
}

export function SkillsPanel() {
  const { t } = useTranslation();
  const skills = useAppStore((state) => state.installedSkills);
  const engine = useAppStore((state) => state.oruEngine);
  const loadSkills = useAppStore((state) => state.loadSkills);
  // Holds the path, not the skill, because a reload may bring new objects; the path finds the
  // current one among them.
  const [selectedPath, setSelectedPath] = useState<string>();
  const groups = useMemo(() => groupBySource(skills), [skills]);
  // Undefined until something is chosen, and again when a reload no longer has the path; no detail
  // is drawn then.
  const selected = skills.find(({ path }) => path === selectedPath);
  useEngineLoad(loadSkills);

  const list = (
    <>
      <ToolHead icon={Sparkles} title={t("common.skills")} className="mt-2 px-2">
        <Badge>{skills.length}</Badge>
        <IconButton
          className="end"
          icon={RefreshCw}
          label={t("skills.refreshAriaLabel")}
          tooltip={t("common.refresh")}
          onClick={() => loadSkills()}
        />
      </ToolHead>
      <div className="scroll">
        {skills.length === 0 && (
          <EmptyState>{t(engine === "quon" ? "skills.emptyQuon" : "skills.emptyOru")}</EmptyState>
        )}
        {groups.map(({ source, members }) => (
          <section key={source} className="mb-3" aria-label={t(`status.scope.${source}`)}>
            <h2 className="caption px-2 capitalize">{t(`status.scope.${source}`)}</h2>
            <Items>
              {members.map(({ name, description, path }) => (
                <Item
                  key={path}
                  title={name}
                  current={path === selectedPath}
                  onOpen={() => setSelectedPath(path)}
                >
                  <span className="small quiet cut">{description}</span>
                </Item>
              ))}
            </Items>
          </section>
        ))}
      </div>
    </>
  );
  // Keyed by path, so that another skill starts with an empty detail and doesn't show the previous
  // text under its own name while the file is read.
  return (
    <ListDetail
      list={list}
      listWidth="min(18rem, 40%)"
      placeholder={<EmptyState>{t("skills.selectPrompt")}</EmptyState>}
    >
      {selected && <SkillDetail key={selected.path} skill={selected} />}
    </ListDetail>
  );
}
