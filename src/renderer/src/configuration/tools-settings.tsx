import { openAppView } from "@renderer/content/guarded-navigation";
import { Row } from "@renderer/kit/row";
import { useAppStore } from "@renderer/store/app-store";
import type { TextKey } from "@shared/i18n/translate";
import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { CategoryProps } from "./categories";

const TOOLS: { label: TextKey; open(workspaceId: string): unknown }[] = [
  { label: "workspaceHub.agentRuns", open: () => openAppView("mission-control") },
  { label: "calm.plugins", open: () => openAppView("packages") },
  { label: "calm.skills", open: () => openAppView("skills") },
  { label: "calm.workflows", open: (id) => useAppStore.getState().openWorkflowRunsForWorkspace(id) },
  { label: "calm.timeline", open: () => openAppView("timeline") },
  { label: "calm.diagnostics", open: () => openAppView("diagnostics") },
];

export function ToolsSettings({ workspaceId }: CategoryProps) {
  const { t } = useTranslation();
  return (
    <>
      <p className="soft">{t("configuration.toolsHint")}</p>
      <div className="-mx-2 mt-4">
        {TOOLS.map(({ label, open }) => (
          <Row key={label} label={t(label)} onClick={() => open(workspaceId)}>
            <ArrowUpRight className="icon" />
          </Row>
        ))}
      </div>
    </>
  );
}
