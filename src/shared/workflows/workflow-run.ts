import type { WorkflowRunStatus } from "./workflow-control";

export interface WorkflowTokenUsage {
  input: number;
  output: number;
  total: number;
  cost?: number;
  cacheRead?: number;
  cacheWrite?: number;
}

export interface WorkflowAgent {
  id: number;
  callId?: string;
  label: string;
  phase?: string;
  status: "queued" | "running" | "done" | "error" | "skipped";
  error?: string;
  errorCode?: string;
  recoverable?: boolean;
  hasHistory: boolean;
  resultPreview?: string;
  tokens?: number;
  model?: string;
  startedAt?: string;
  endedAt?: string;
  tokenUsage?: WorkflowTokenUsage;
}

/** One row of the run list. */
export interface WorkflowRunSummary {
  workspaceId: string;
  workspaceName: string;
  cwd: string;
  runId: string;
  workflowName: string;
  sessionId?: string;
  status: WorkflowRunStatus;
  pauseReason?: string;
  resetHint?: string;
  phases: string[];
  currentPhase?: string;
  agents: WorkflowAgent[];
  startedAt: string;
  updatedAt: string;
  durationMs?: number;
  tokenUsage?: WorkflowTokenUsage;
}
