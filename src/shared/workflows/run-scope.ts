import type { WorkflowRunSummary } from "./workflow-run";

/** The id that runs know a session by: the engine's own, else the one in the stem "<timestamp>_<uuid>" of its file. */
export function resolveRunSessionId(
  oruSessionId: string | null | undefined,
  sessionId: string,
): string | null {
  return oruSessionId || (/^[^_]+_(.+)$/.exec(sessionId)?.[1] ?? null);
}

export const runKey = ({ workspaceId, runId }: WorkflowRunSummary) => `${workspaceId} ${runId}`;

/** The rows of a list. Both engines can hold a run of one id, and no two rows may share a key. */
export function keyedRuns(runs: readonly WorkflowRunSummary[]) {
  const seen = new Set<string>();
  return runs.map((run) => {
    const key = seen.has(runKey(run)) ? `twin ${runKey(run)}` : runKey(run);
    seen.add(key);
    return { key, run };
  });
}

export function filterRunsBySession(runs: readonly WorkflowRunSummary[], sessionId: string | null) {
  return runs.filter((run) => !sessionId || run.sessionId === sessionId);
}

export function filterRunsByWorkspace(runs: readonly WorkflowRunSummary[], workspaceId: string | null) {
  return runs.filter((run) => !workspaceId || run.workspaceId === workspaceId);
}
