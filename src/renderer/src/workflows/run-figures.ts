import { isTerminalRun, type WorkflowRunStatus } from "@shared/workflows/workflow-control";
import type { WorkflowAgent, WorkflowRunSummary } from "@shared/workflows/workflow-run";

const MINUTE_MS = 60_000;

export const countDone = (agents: WorkflowAgent[]) =>
  agents.filter(({ status }) => status === "done" || status === "skipped").length;

const runActiveAgentCount = (agents: WorkflowAgent[], runStatus: WorkflowRunStatus) =>
  isTerminalRun(runStatus) ? 0 : agents.filter(({ status }) => status === "running").length;

export function agentCounts({ agents, status }: Pick<WorkflowRunSummary, "agents" | "status">) {
  const done = countDone(agents);
  const running = runActiveAgentCount(agents, status);
  const total = agents.length;
  return { done, running, total, percent: total === 0 ? 0 : Math.round((100 * done) / total) };
}

// Each format is empty when there is nothing to show.

export function formatTokens(total = 0): string {
  if (total <= 0) return "";
  if (total < 1000) return `${total} tok`;
  return `${total < 10_000 ? (Math.round(total / 100) / 10).toFixed(1) : Math.round(total / 1000)}k tok`;
}

export function formatCost(cost = 0): string {
  return cost > 0 ? `$${cost.toFixed(cost < 0.01 ? 4 : 2)}` : "";
}

export function formatDuration(ms = 0): string {
  if (ms <= 0) return "";
  if (ms < MINUTE_MS) return `${Math.round(ms / 1000)}s`;
  return `${Math.floor(ms / MINUTE_MS)}m ${Math.floor((ms % MINUTE_MS) / 1000)}s`;
}
