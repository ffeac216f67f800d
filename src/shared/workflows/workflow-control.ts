export const RUN_STATUSES = ["pending", "running", "paused", "completed", "failed", "aborted"] as const;
export const WORKFLOW_CONTROL_ACTIONS = ["stop", "resume"] as const;

export type WorkflowRunStatus = (typeof RUN_STATUSES)[number] | "unknown";

const TERMINAL_RUN_STATUSES: WorkflowRunStatus[] = ["completed", "failed", "aborted"];

export type WorkflowControlAction = (typeof WORKFLOW_CONTROL_ACTIONS)[number];

export type WorkflowControlRefusal =
  "status-not-permitted" | "no-oru" | "oru-not-running" | "extension-missing" | "timeout" | "dispatch-failed";

/** `ok` says that the command was sent. What came of it shows in the run's next status. */
export interface WorkflowControlResult {
  action: WorkflowControlAction;
  runId: string;
  ok: boolean;
  dispatched?: boolean;
  reason?: WorkflowControlRefusal;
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

export function isActiveRun(status: WorkflowRunStatus): boolean {
  return status === "running" || status === "paused";
}

/** Nothing of a finished run is shown as still working, whatever its file says of its agents. */
export function isTerminalRun(status: WorkflowRunStatus): boolean {
  return TERMINAL_RUN_STATUSES.includes(status);
}
