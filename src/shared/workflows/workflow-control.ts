export type WorkflowRunStatus =
  "pending" | "running" | "paused" | "completed" | "failed" | "aborted" | "unknown";

export type WorkflowControlAction = "stop" | "resume";

export interface WorkflowControlResult {
  action: WorkflowControlAction;
  runId: string;
  ok: boolean;
  dispatched?: boolean;
  reason?:
    | "status-not-permitted"
    | "no-oru"
    | "oru-not-running"
    | "extension-missing"
    | "timeout"
    | "dispatch-failed";
}

export function canAbortRun(status: WorkflowRunStatus): boolean {
  return status === "running" || status === "paused";
}

export function canResumeRun(status: WorkflowRunStatus): boolean {
  return status === "paused" || status === "failed" || status === "pending";
}

export function isWorkflowActionAllowed(action: WorkflowControlAction, status: WorkflowRunStatus): boolean {
  return action === "stop" ? canAbortRun(status) : canResumeRun(status);
}
