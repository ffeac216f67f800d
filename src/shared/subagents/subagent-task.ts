import type { TranscriptRef } from "./transcript-ref";

const MAX_LABEL_CHARS = 160;
export const DEFAULT_SUBAGENT_NAME = "subagent";

/** What the host asks of a Quon engine at its start, so that its subagent events reach the chat. */
export const QUON_SUBAGENT_SUBSCRIPTION_LEVEL = "progress";

export type SubagentStatus = "running" | "done" | "failed" | "stopped";
export type SubagentSource = "quon" | "oru-subagents";

export interface SubagentProgress {
  /** Only while the subagent runs. */
  currentTool?: string;
  toolCount?: number;
  tokens?: number;
  durationMs?: number;
  recentOutput?: string[];
}

/** One row of the subagent list. */
export interface SubagentTask extends SubagentProgress {
  id: string;
  source: SubagentSource;
  agent: string;
  label: string;
  status: SubagentStatus;
  /** The spawn tool call the row came from, if it came from one. */
  toolCallId?: string;
  transcriptRef: TranscriptRef;
}

const WORDS_BY_STATUS: [SubagentStatus, string[]][] = [
  ["running", ["started", "pending", "queued", "starting", "running", "paused", "detached", "active"]],
  ["done", ["completed", "complete", "done"]],
  ["failed", ["failed", "error", "partial", "rejected"]],
  ["stopped", ["aborted", "stopped"]],
];

const STATUS_BY_WORD = new Map<unknown, SubagentStatus>(
  WORDS_BY_STATUS.flatMap(([status, words]) => words.map((word) => [word, status] as const)),
);

export function normalizeSubagentStatus(value: unknown): SubagentStatus | undefined {
  return STATUS_BY_WORD.get(value);
}

export function clipLabel(label: string): string {
  return label.slice(0, MAX_LABEL_CHARS);
}

/** The row with the given status; a row that isn't running has no current tool. */
export function withStatus(task: SubagentTask, status: SubagentStatus): SubagentTask {
  if (status === "running") return { ...task, status };
  const { currentTool: _finishedTool, ...rest } = task;
  return { ...rest, status };
}
