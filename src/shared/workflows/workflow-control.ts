export type WorkflowRunStatus =
  "pending" | "running" | "paused" | "completed" | "failed" | "aborted" | "unknown";

export type WorkflowControlAction = "stop" | "resume";

export function canAbortRun(status: WorkflowRunStatus): boolean {
  return status === "running" || status === "paused";
}

export function canResumeRun(status: WorkflowRunStatus): boolean {
  return status === "paused" || status === "failed" || status === "pending";
}

export function isWorkflowActionAllowed(action: WorkflowControlAction, status: WorkflowRunStatus): boolean {
  return action === "stop" ? canAbortRun(status) : canResumeRun(status);
}
