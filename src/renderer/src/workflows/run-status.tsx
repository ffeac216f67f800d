import { cx } from "@renderer/kit/class-names";
import { StateMark, type WorkState } from "@renderer/kit/state-mark";
import type { WorkflowRunStatus } from "@shared/workflows/workflow-control";
import { useTranslation } from "react-i18next";

const LOOKS: Record<WorkflowRunStatus, { mark: WorkState; colour: string }> = {
  pending: { mark: "idle", colour: "quiet" },
  running: { mark: "running", colour: "running" },
  paused: { mark: "waiting", colour: "warn" },
  completed: { mark: "done", colour: "good" },
  failed: { mark: "failed", colour: "bad" },
  aborted: { mark: "failed", colour: "bad" },
  unknown: { mark: "idle", colour: "quiet" },
};

export function RunStatus({ status }: { status: WorkflowRunStatus }) {
  return <StateMark state={LOOKS[status].mark} />;
}

export function RunStatusLabel({ status }: { status: WorkflowRunStatus }) {
  const { t } = useTranslation();
  return (
    <span className={cx("small shrink-0", LOOKS[status].colour)}>
      {t(status === "aborted" ? "workflows.status.aborted" : `missionControl.workflowStatus.${status}`)}
    </span>
  );
}
