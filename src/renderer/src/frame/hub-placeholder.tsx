/*
 * Picks what the hub area shows from the current navigation target. No target and the home section
 * both give CalmHome, settings loads its own view on demand, and any other section gets the
 * NotBuilt notice under its name.
 */
import { openAppView } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { NotBuilt } from "@renderer/kit/not-built";
import { onDemand } from "@renderer/kit/on-demand";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import { CalmHome } from "./home/calm-home";

const Settings = onDemand(
  async () => (await import("@renderer/settings/workspace-settings")).WorkspaceSettings,
);

/**
 * Sections without an entry here, such as a collection, fall back to the general project label.
 */
const SECTION_NAMES: Partial<Record<ContentSection, TextKey>> = {
  work: "workspaceHub.work",
  pages: "workspaceHub.pages",
  files: "workspaceHub.files",
};

/** Until the hub exists, a workspace opens on the calm home, and its work section leads on to the agent runs. */
export function HubPlaceholder() {
  const { t } = useTranslation();
  const target = useContentNavigation((state) => state.target);
  if (!target || target.section === "home") return <CalmHome />;
  if (target.section === "settings") return <Settings />;

  // Built for every remaining section, but handed over only for work; elsewhere the action is
  // false, which React draws as nothing.
  const agentRuns = (
    <Button onClick={() => openAppView("mission-control")}>{t("workspaceHub.agentRuns")}</Button>
  );
  return (
    <NotBuilt
      unbuilt="workspace-hub"
      name={t(SECTION_NAMES[target.section] ?? "calm.project")}
      action={target.section === "work" && agentRuns}
    />
  );
}
