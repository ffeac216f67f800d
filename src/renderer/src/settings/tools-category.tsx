/*
 * Lists the tools that can be reached from the settings page; a click on a row opens another view,
 * and nothing is set here. The rows come from one table that pairs a label with an action.
 */
import { openAppView } from "@renderer/content/guarded-navigation";
import { Row } from "@renderer/kit/row";
import { useAppStore } from "@renderer/store/app-store";
import type { TextKey } from "@shared/i18n/translate";
import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { CategoryPage } from "./category-page";

/**
 * Reads the store at the click and not at render, so it takes the workspace that is active at that
 * moment, or null if there is none.
 */
function openWorkflows(): void {
  const { activeWorkspace, openWorkflowRunsForWorkspace } = useAppStore.getState();
  openWorkflowRunsForWorkspace(activeWorkspace?.id ?? null);
}

/**
 * The order here is the order on the page. The label is also the React key, so no two entries may
 * share one.
 */
const TOOLS: { label: TextKey; open(): unknown }[] = [
  { label: "workspaceHub.agentRuns", open: () => openAppView("mission-control") },
  { label: "calm.plugins", open: () => openAppView("packages") },
  { label: "calm.skills", open: () => openAppView("skills") },
  { label: "calm.workflows", open: openWorkflows },
  { label: "calm.timeline", open: () => openAppView("timeline") },
  { label: "calm.diagnostics", open: () => openAppView("diagnostics") },
];

export function ToolsCategory() {
  const { t } = useTranslation();
  return (
    <CategoryPage category="tools">
      <p className="soft">{t("settings.page.toolsIntro")}</p>
      <div className="-mx-2 mt-4">
        {TOOLS.map(({ label, open }) => (
          <Row key={label} label={t(label)} onClick={open}>
            <ArrowUpRight className="icon" />
          </Row>
        ))}
      </div>
    </CategoryPage>
  );
}
