import { ShowSidebarButton } from "@renderer/frame/show-sidebar-button";
import { WorkspaceTabs } from "@renderer/frame/workspace-tabs";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { VIEW_KEYS } from "@renderer/store/interface/view-keys";
import type { AppView } from "@renderer/store/interface/view-slice";
import { useGlobalWorkflowOpen } from "@renderer/store/interface/visibility";
import { useTranslation } from "react-i18next";
import { VIEWS } from "./views";
import styles from "./window-layout.module.css";

export function MainHeader({ view }: { view: AppView }) {
  const { t } = useTranslation();
  const workflowPanelOpen = useAppStore((state) => state.workflowPanelOpen);
  const globalWorkflowOpen = useGlobalWorkflowOpen();
  const technical = useConversationPresentation((state) => state.technicalDetails);

  if (view === "chat")
    return technical ? (
      <WorkspaceTabs />
    ) : (
      <ShowSidebarButton size="short" className="absolute top-1.5 left-2 z-10" />
    );
  if (VIEWS[view].ownHeader && !globalWorkflowOpen) return null;

  return (
    <header className={styles.mainHeader}>
      <ShowSidebarButton size="short" />
      <span className="cut">{t(workflowPanelOpen ? "calm.workflows" : VIEW_KEYS[view])}</span>
    </header>
  );
}
