/*
 * Shows how many workflow runs are active in the current workspace and toggles the panel that
 * lists them. The count and the polling both derive from the same filtered runs in the store, and
 * the click handler reads the store afresh.
 */
import { cx } from "@renderer/kit/class-names";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { filterRunsByWorkspace } from "@shared/workflows/run-scope";
import { isActiveRun } from "@shared/workflows/workflow-control";
import { Workflow } from "lucide-react";
import { useTranslation } from "react-i18next";
import styles from "../status-bar.module.css";
import { usePolledWorkflowRuns } from "../work/workflow-runs";

/**
 * Builds a new array at each call, so selectors must reduce it to a number or boolean; the array
 * itself would look like a change every time.
 */
function activeRuns({ workflowRuns, activeWorkspace }: AppState) {
  return filterRunsByWorkspace(workflowRuns, activeWorkspace?.id ?? null).filter(({ status }) =>
    isActiveRun(status),
  );
}

function toggleWorkflowPanel(): void {
  const { workflowPanelOpen, sessionState, setWorkflowPanelOpen, openWorkflowRunsForSession } =
    useAppStore.getState();
  // Opening prefers the current session's runs. Without a session id the panel opens as it is, and
  // an open panel closes in either case.
  if (!workflowPanelOpen && sessionState?.sessionId) openWorkflowRunsForSession(sessionState.sessionId);
  else setWorkflowPanelOpen(!workflowPanelOpen);
}

export function WorkflowButton() {
  const { t } = useTranslation();
  const count = useAppStore((state) => activeRuns(state).length);
  // Narrower than the count: an active run with another status is counted but doesn't start the
  // polling.
  const running = useAppStore((state) => activeRuns(state).some(({ status }) => status === "running"));
  const panelOpen = useAppStore((state) => state.workflowPanelOpen);
  // With the navigator closed, nothing else would tell that a run has ended.
  usePolledWorkflowRuns(running && !panelOpen);
  const label = t("statusBar.openWorkflowRuns");
  const text = count > 0 ? t("statusBar.workflowCount", { count }) : t("statusBar.workflowsFallback");

  return (
    <button
      type="button"
      className="status-item ml-auto"
      aria-label={`${label}: ${text}`}
      data-tooltip={label}
      data-highlighted={panelOpen || count > 0 || undefined}
      data-workflow-toggle
      onClick={toggleWorkflowPanel}
    >
      <Workflow className="icon" />
      <span className={cx(count === 0 && styles.statusWord)}>{text}</span>
    </button>
  );
}
