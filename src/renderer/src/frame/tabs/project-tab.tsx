import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { removalLabel } from "@renderer/store/workspaces/remove-workspace";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceKind, WorkspaceRecord } from "@shared/workspaces/workspace";
import type { WorkspaceActivityState } from "@shared/workspaces/workspace-activity";
import { Boxes, CircleAlert, CircleCheck, CircleX, Folder, GitBranch, type LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import styles from "../workspace-tabs.module.css";
import { StripTab } from "./strip-tab";

const KIND_ICONS: Partial<Record<WorkspaceKind, LucideIcon>> = { worktree: GitBranch, repoSet: Boxes };

const ACTIVITY_MARKS = {
  working: { mark: <Spinner tiny className="text-tone" />, label: "missionControl.runtimeState.working" },
  "needs-approval": {
    mark: <CircleAlert className="icon warn" />,
    label: "missionControl.runtimeState.needsApproval",
  },
  completed: { mark: <CircleCheck className="icon good" />, label: "missionControl.runtimeState.completed" },
  failed: { mark: <CircleX className="icon bad" />, label: "missionControl.runtimeState.failed" },
} as const satisfies Record<WorkspaceActivityState, unknown>;

function tabLabel({ name, path }: Pick<WorkspaceRecord, "name" | "path">): string {
  return name || workspaceNameFromFolderPath(path);
}

async function showWorkspace(id: string): Promise<void> {
  const { activeWorkspace, activateWorkspace, setCurrentView, setWorkflowPanelOpen } = useAppStore.getState();
  setWorkflowPanelOpen(false);
  if (id === activeWorkspace?.id) requestComposerFocus();
  // Also for the active one: the way to another may have begun.
  if (await activateWorkspace(id)) setCurrentView("chat");
}

interface ProjectTabProps extends ComponentProps<"div"> {
  workspace: WorkspaceRecord;
  current: boolean;
  closable: boolean;
}

export function ProjectTab({ workspace, closable, ...rest }: ProjectTabProps) {
  const { t } = useTranslation();
  const { id, kind, path, branch } = workspace;
  const activity = useAppStore((state) => state.workspaceActivity[id]?.state);
  const removeWorkspace = useAppStore((state) => state.removeWorkspace);
  const Icon = KIND_ICONS[kind] ?? Folder;
  const name = tabLabel(workspace);
  const isTask = kind === "worktree" || kind === "repoSet";
  const closeLabel = t(
    isTask ? "workspaceTabs.closeTabAriaLabel" : "workspaceTabs.removeWorkspaceAriaLabel",
    {
      name,
    },
  );

  return (
    <StripTab
      tooltip={branch ? `${path}\n${branch}` : path}
      closeLabel={closable ? closeLabel : undefined}
      closeTooltip={t(removalLabel(workspace))}
      onOpen={() => showWorkspace(id)}
      onClose={() => removeWorkspace(id)}
      {...rest}
    >
      <Icon className="icon text-dim" />
      <span className="cut">{name}</span>
      {activity && (
        <span className={styles.tabActivity} role="img" aria-label={t(ACTIVITY_MARKS[activity].label)}>
          {ACTIVITY_MARKS[activity].mark}
        </span>
      )}
    </StripTab>
  );
}
