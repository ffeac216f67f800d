import { WorkspaceTabs } from "@renderer/frame/workspace-tabs";
import { IconButton } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import { PanelLeft } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useConversationPresentation } from "../conversation-presentation";
import { useGlobalWorkflowOpen } from "../visibility";
import { isViewBuilt, VIEWS } from "./views";

export function MainHeader() {
  const { t } = useTranslation();
  const view = useAppStore((state) => state.currentView);
  const workflowPanelOpen = useAppStore((state) => state.workflowPanelOpen);
  const globalWorkflowOpen = useGlobalWorkflowOpen();
  const technical = useConversationPresentation((state) => state.technicalDetails);

  if (view === "chat")
    return technical ? <WorkspaceTabs /> : <ShowSidebarButton className="absolute top-1.5 left-2 z-10" />;
  const bringsOwnHeader = view === "project" && isViewBuilt(view) && !globalWorkflowOpen;
  if (bringsOwnHeader) return null;

  return (
    <header className="main-header">
      <ShowSidebarButton />
      <span className="cut">{t(workflowPanelOpen ? "calm.workflows" : VIEWS[view].label)}</span>
    </header>
  );
}

function ShowSidebarButton({ className }: { className?: string }) {
  const { t } = useTranslation();
  const sidebarOpen = useAppStore((state) => state.sidebarOpen);
  const toggleSidebar = useAppStore((state) => state.toggleSidebar);
  if (sidebarOpen) return null;
  return (
    <IconButton
      icon={PanelLeft}
      size="short"
      className={className}
      label={t("common.showSidebar")}
      onClick={toggleSidebar}
      data-show-workspace-sidebar
    />
  );
}
