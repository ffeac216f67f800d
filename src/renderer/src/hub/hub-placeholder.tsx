/*
 * Chooses a simple screen for the section in the navigation target: the calm home, the settings,
 * the pages or the files. Any other section gets a notice that it isn't built, with a button to
 * the agent runs if the section is "work".
 */
import { openAppView } from "@renderer/content/guarded-navigation";
import { CalmHome } from "@renderer/frame/home/calm-home";
import { Button } from "@renderer/kit/button";
import { NotBuilt } from "@renderer/kit/not-built";
import { onDemand } from "@renderer/kit/on-demand";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";

const Settings = onDemand(
  async () => (await import("@renderer/settings/workspace-settings")).WorkspaceSettings,
);

/**
 * Serves both pages and files, told apart by `mode`.
 */
const Pages = onDemand(
  async () => (await import("@renderer/pages/workspace-content-panel")).WorkspaceContentPanel,
);

const SECTION_NAMES: Partial<Record<ContentSection, TextKey>> = {
  work: "workspaceHub.work",
};

/** Until the hub exists, a workspace opens on the calm home, and its work section leads on to the agent runs. */
export function HubPlaceholder() {
  const { t } = useTranslation();
  const target = useContentNavigation((state) => state.target);
  // These returns have to stay below both hooks, which React needs to run in the same order on
  // every render.
  if (!target || target.section === "home") return <CalmHome />;
  if (target.section === "settings") return <Settings />;
  if (target.section === "pages") return <Pages />;
  if (target.section === "files") return <Pages mode="files" />;

  const agentRuns = (
    <Button onClick={() => openAppView("mission-control")}>{t("workspaceHub.agentRuns")}</Button>
  );
  // "trips", for example, has no entry in the names, so it shows the "calm.project" text and no
  // button.
  return (
    <NotBuilt
      unbuilt="workspace-hub"
      name={t(SECTION_NAMES[target.section] ?? "calm.project")}
      action={target.section === "work" && agentRuns}
    />
  );
}
