/*
 * Draws the strip of project tabs, with a tab for the tools while they are open and the buttons
 * that start new work. The tabs follow the store's workspaces and saved order, and reordering gets
 * their ids as shown. Event handlers read the store at the time of the click, so they need no
 * subscription.
 */
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { useLabelWithShortcut } from "@renderer/shortcuts/active-shortcuts";
import { useAppStore } from "@renderer/store/app-store";
import { useGlobalWorkflowOpen } from "@renderer/store/interface/visibility";
import { projectTabs } from "@renderer/store/workspaces/project-tab-order";
import { GitBranchPlus, PackagePlus, Plus, Settings } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { ShowSidebarButton } from "../show-sidebar-button";
import styles from "../workspace-tabs.module.css";
import { ProjectTab } from "./project-tab";
import { scrollSideways } from "./scroll-sideways";
import { StripTab } from "./strip-tab";
import { useTabReordering } from "./use-tab-reordering";

const store = useAppStore.getState;

/**
 * Leaves the tools by closing the workflow panel and also setting the view to chat, so it works
 * whichever of the two was showing.
 */
function returnToChat(): void {
  store().setWorkflowPanelOpen(false);
  store().setCurrentView("chat");
}

function startSession(): void {
  // Comes first so that the chat is in view while the session is being created, which nothing here
  // waits for.
  returnToChat();
  void store().createNewSession();
}

export function ProjectStrip() {
  const { t } = useTranslation();
  // The shallow comparison checks the tabs one by one, so a new array with the same workspaces in
  // the same order doesn't render the strip again.
  const tabs = useAppStore(useShallow((state) => projectTabs(state.workspaces, state.projectTabOrder)));
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  // While the tools are open, their tab takes the current mark and no project tab has it, though
  // the active workspace stays the same. Project tabs can be closed only while there are at least
  // two; the tools tab isn't counted.
  const toolsOpen = useGlobalWorkflowOpen();
  const reorderingProps = useTabReordering(tabs.map(({ id }) => id));

  return (
    <div className={styles.projectStrip} data-strip="projects">
      <ShowSidebarButton />
      <div className={styles.projectTabs} onWheel={scrollSideways}>
        {tabs.map((workspace) => (
          <ProjectTab
            key={workspace.id}
            workspace={workspace}
            current={workspace.id === activeId && !toolsOpen}
            closable={tabs.length > 1}
            {...reorderingProps(workspace.id)}
          />
        ))}
        {toolsOpen && (
          <StripTab
            current
            className={styles.toolsTab}
            tooltip={t("workspaceTabs.tools")}
            closeLabel={t("workspaceTabs.closeTools")}
            onClose={returnToChat}
          >
            <Settings className="icon text-dim" />
            <span className="cut">{t("workspaceTabs.tools")}</span>
          </StripTab>
        )}
      </div>
      <NewTabButtons />
    </div>
  );
}

/**
 * The capture handler runs before the clicked button's own handler, so the workflow panel is
 * closed before a session, worktree tab or linked task starts.
 */
function NewTabButtons() {
  const { t } = useTranslation();
  const newSession = t("workspaceTabs.newSessionAriaLabel");
  // Only the tooltip takes the shortcut; the button's label stays the plain text.
  const newSessionTooltip = useLabelWithShortcut(newSession, "newSession");
  return (
    // Closed by the press already, the navigator would take its tab along and move these from under the pointer.
    <div
      className="mb-0.5 flex flex-none"
      data-workflow-toggle
      onClickCapture={() => store().setWorkflowPanelOpen(false)}
    >
      <IconButton icon={Plus} label={newSession} tooltip={newSessionTooltip} onClick={startSession} />
      <IconButton
        icon={GitBranchPlus}
        label={t("workspaceTabs.newIsolatedTabAriaLabel")}
        tooltip={t("workspaceTabs.newIsolatedTabTitle")}
        onClick={onFirstClick(() => store().createWorktreeTab())}
      />
      <IconButton
        icon={PackagePlus}
        label={t("workspaceTabs.newLinkedTaskAriaLabel")}
        tooltip={t("workspaceTabs.newLinkedTaskTitle")}
        onClick={() => store().setLinkedTaskDialog({ view: "start" })}
      />
    </div>
  );
}
