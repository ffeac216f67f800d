import type { WorkflowRunStatus } from "./workflow-control";

export const AGENT_STATUSES = ["queued", "running", "done", "error", "skipped"] as const;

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
  status: (typeof AGENT_STATUSES)[number];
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

export interface WorkflowHistoryEntry {
  role: string;
  kind: string;
  text: string;
  id?: string;
  /** Whatever the file says: it need not be a time. */
  timestamp?: string;
  toolName?: string;
  path?: string;
  diff?: string;
  isError?: boolean;
}

export interface WorkflowAgentDetail extends WorkflowAgent {
  prompt?: string;
  resultText?: string;
  history: WorkflowHistoryEntry[];
  transcriptSource: "persisted-session" | "run-history" | "none";
  transcriptComplete: boolean;
}

export interface WorkflowRunDetail extends WorkflowRunSummary {
  script?: string;
  argsText?: string;
  resultText?: string;
  logs: string[];
  agents: WorkflowAgentDetail[];
}
