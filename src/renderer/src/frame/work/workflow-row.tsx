import { Button } from "@renderer/kit/button";
import { Spinner } from "@renderer/kit/spinner";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { canResumeRun, type WorkflowRunStatus } from "@shared/workflows/workflow-control";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { Circle, CircleAlert, CircleCheck, CircleX, Play } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { useTranslation } from "react-i18next";
import { WorkSummary } from "./work-card";

const STATUS_MARKS: Record<WorkflowRunStatus, ReactNode> = {
  pending: <Spinner tiny className="text-tone" />,
  running: <Spinner tiny className="text-tone" />,
  paused: <CircleAlert className="icon tiny warn" />,
  completed: <CircleCheck className="icon tiny good" />,
  failed: <CircleX className="icon tiny bad" />,
  aborted: <CircleX className="icon tiny bad" />,
  unknown: <Circle className="icon tiny quiet" />,
};

interface WorkflowRowProps {
  run: WorkflowRunSummary;
  onOpen(): void;
  onResume(): void;
  resumeBusy: boolean;
}

export function WorkflowRow({ run, onOpen, onResume, resumeBusy }: WorkflowRowProps) {
  const { t } = useTranslation();
  const status = t(`missionControl.workflowStatus.${run.status}`);
  const paused = run.status === "paused";
  const row = useRef<HTMLLIElement>(null);
  useKeptFocus(row, () => row.current?.querySelector("button"));
  return (
    <li ref={row} className="flex items-center gap-2">
      <button type="button" className="row min-h-12 min-w-0" onClick={() => onOpen()}>
        <WorkSummary
          mark={STATUS_MARKS[run.status]}
          title={run.workflowName}
          place={run.workspaceName}
          state={run.currentPhase || status}
        />
        <span className="more shrink-0 first-letter:uppercase">{status}</span>
      </button>
      {canResumeRun(run.status) && (
        <Button
          size="short"
          icon={Play}
          className="mr-2"
          busy={resumeBusy}
          aria-disabled={resumeBusy}
          data-tooltip={t(paused ? "missionControl.proceedWithWorkflow" : "missionControl.retryWithWorkflow")}
          onClick={() => onResume()}
        >
          {t(paused ? "missionControl.proceed" : "common.retry")}
        </Button>
      )}
    </li>
  );
}
