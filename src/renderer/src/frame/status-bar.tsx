/*
 * Draws the footer as a row of small controls, each reading what it needs from the app store. Only
 * the branch selector and the terminal button depend on values read here; the other indicators
 * subscribe for themselves and may draw nothing. Clicks go straight to store actions, and the
 * changed state then comes back through the subscriptions.
 */
import { ProjectBranchSelector } from "@renderer/git/project-branch-selector";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { IconButton } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import { Settings, Terminal } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ShowSidebarButton } from "./show-sidebar-button";
import { EngineState, InFlight } from "./status/engine-state";
import { ContextUse, SessionCost } from "./status/session-usage";
import { WorkflowButton } from "./status/workflow-button";
import styles from "./status-bar.module.css";

export function StatusBar() {
  const { t } = useTranslation();
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  // The path serves only the guard's key: a change of id or folder mounts the guard and the
  // selector afresh, dropping an error or state from the previous place.
  const folder = useAppStore((state) => state.activeWorkspace?.path);
  const terminalOpen = useAppStore((state) => state.terminalOpen);
  const { toggleTerminal, setCurrentView } = useAppStore.getState();

  return (
    <footer className={styles.statusBar}>
      <EngineState />
      {workspaceId && (
        <FaultGuard key={`${workspaceId}:${folder}`} shape="control">
          <ProjectBranchSelector workspaceId={workspaceId} />
        </FaultGuard>
      )}
      <InFlight />
      <WorkflowButton />
      <ContextUse />
      <SessionCost />
      <ShowSidebarButton className="status-item" />
      <IconButton
        icon={Terminal}
        className="status-item"
        label={t(terminalOpen ? "statusBar.hideTerminal" : "statusBar.showTerminal")}
        data-highlighted={terminalOpen || undefined}
        onClick={toggleTerminal}
      />
      <IconButton
        icon={Settings}
        className="status-item"
        label={t("common.settings")}
        onClick={() => setCurrentView("settings")}
      />
    </footer>
  );
}
