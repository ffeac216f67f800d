import { useAppStore } from "@renderer/store/app-store";
import { t } from "@shared/i18n/translate";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { useEffect, useState } from "react";

export const RECENT_RUN_COUNT = 8;
const REFRESH_INTERVAL_MS = 5000;

function updatedTime({ updatedAt }: WorkflowRunSummary): number {
  const time = Date.parse(updatedAt);
  return Number.isNaN(time) ? Number.MIN_SAFE_INTEGER : time;
}

export function newestFirst(runs: WorkflowRunSummary[]): WorkflowRunSummary[] {
  return runs.toSorted((a, b) => updatedTime(b) - updatedTime(a));
}

export function isRunWaiting({ status }: WorkflowRunSummary): boolean {
  return status === "paused" || status === "failed";
}

/** The host doesn't announce changes of a run, so the list is read again and again while it is shown. */
export function usePolledWorkflowRuns(polling = true): WorkflowRunSummary[] {
  useEffect(() => {
    if (!polling) return;
    const refresh = () => useAppStore.getState().refreshWorkflowRuns();
    void refresh();
    const timer = setInterval(refresh, REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [polling]);
  return useAppStore((state) => state.workflowRuns);
}

/** The text of the failure, or null when the run goes on. */
async function requestResume({
  workspaceId,
  runId,
  workflowName: workflow,
}: WorkflowRunSummary): Promise<string | null> {
  const reply = await oruDesktop.workflows.control(workspaceId, runId, "resume").catch(() => null);
  if (!reply) return t("missionControl.resumeFailedGeneric", { workflow });
  if (!reply.ok) {
    const reason = reply.reason ?? t("missionControl.controlUnavailable");
    return t("missionControl.resumeFailed", { workflow, reason });
  }
  await useAppStore.getState().refreshWorkflowRuns();
  return null;
}

/** One resume at a time. */
export function useResumeRun() {
  const [busyRunId, setBusyRunId] = useState<string | null>(null);
  const [controlError, setControlError] = useState<string | null>(null);

  async function resumeRun(run: WorkflowRunSummary): Promise<void> {
    if (busyRunId !== null) return;
    setBusyRunId(run.runId);
    setControlError(null);
    setControlError(await requestResume(run));
    setBusyRunId(null);
  }

  return { busyRunId, controlError, resumeRun };
}
