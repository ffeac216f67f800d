import { mapWithConcurrency } from "@shared/util/concurrency";
import { isString } from "@shared/util/guards";
import { listOf } from "@shared/util/loose";
import type {
  WorkflowAgent,
  WorkflowAgentDetail,
  WorkflowRunDetail,
  WorkflowRunSummary,
} from "@shared/workflows/workflow-run";
import { normalizeHistory, type PersistedSession } from "./agent-history";
import {
  MAX_ENTRY_CHARS,
  MAX_LOG_CHARS,
  MAX_LOG_LINES,
  MAX_SCRIPT_CHARS,
  MAX_TRANSCRIPT_CHARS,
  WORKSPACE_READ_CONCURRENCY,
} from "./limits";
import { findPersistedSession, persistedSessionsOfRun } from "./persisted-sessions";
import { readRunFiles, readRunRecord } from "./run-files";
import { projectRun, type RecordedRun, rawAgents, type WorkflowRunRecord } from "./run-record";
import { boundedString, jsonText, only, present } from "./values";
import { type WorkflowWorkspace, workflowRunDirs } from "./workflow-workspaces";

interface FoundRun {
  workspace: WorkflowWorkspace;
  run: WorkflowRunSummary;
  record: WorkflowRunRecord;
}

function inWorkspace({ id, name, path }: WorkflowWorkspace, run: RecordedRun): WorkflowRunSummary {
  return { workspaceId: id, workspaceName: name, cwd: path, ...run };
}

async function readWorkspaceRuns(workspace: WorkflowWorkspace): Promise<WorkflowRunSummary[]> {
  const runs = new Map<string, WorkflowRunSummary>();
  for (const folder of workflowRunDirs(workspace)) {
    for (const run of await readRunFiles(folder)) {
      if (!runs.has(run.runId)) runs.set(run.runId, inWorkspace(workspace, run));
    }
  }
  return [...runs.values()];
}

/** Newest first; a run whose time can't be read comes last. */
export async function listWorkflowRuns(workspaces: WorkflowWorkspace[]): Promise<WorkflowRunSummary[]> {
  const runs = await mapWithConcurrency(workspaces, WORKSPACE_READ_CONCURRENCY, readWorkspaceRuns);
  const timed = runs.flat().map((run) => ({ run, time: Date.parse(run.updatedAt) || 0 }));
  return timed.sort((a, b) => b.time - a.time).map(({ run }) => run);
}

/** An id that both engines' stores hold for the workspace is not found, so that the wrong engine is never picked. */
export async function findUniqueWorkflowRun(
  workspaces: WorkflowWorkspace[],
  workspaceId: string,
  runId: string,
): Promise<FoundRun | null> {
  const found: FoundRun[] = [];
  for (const workspace of workspaces.filter(({ id }) => id === workspaceId)) {
    const record = await readRunRecord(workflowRunDirs(workspace), runId);
    const run = record && projectRun(record);
    if (run) found.push({ workspace, run: inWorkspace(workspace, run), record });
  }
  return only(found);
}

function projectAgentDetail(
  agent: WorkflowAgent,
  raw: Record<string, unknown>,
  session: PersistedSession | null,
): WorkflowAgentDetail {
  const persisted = session?.history ?? [];
  const transcriptComplete = persisted.length > 0;
  const history = transcriptComplete ? persisted : normalizeHistory(raw.history);
  const capturedSource = history.length > 0 ? "run-history" : "none";
  return present({
    ...agent,
    prompt: boundedString(raw.prompt, MAX_ENTRY_CHARS),
    resultText: jsonText(raw.result ?? raw.resultPreview, MAX_ENTRY_CHARS) || undefined,
    history,
    transcriptSource: transcriptComplete ? "persisted-session" : capturedSource,
    transcriptComplete,
  });
}

export async function getWorkflowRun({ workspace, run, record }: FoundRun): Promise<WorkflowRunDetail> {
  const agents = rawAgents(record);
  const sessions =
    agents.length > 0
      ? await persistedSessionsOfRun(workspace.path, run.runId, workspace.workflowEngine)
      : [];
  // Of two agents with one id, the first counts.
  const agentsById = new Map<unknown, WorkflowAgent>(
    run.agents.toReversed().map((agent) => [agent.id, agent]),
  );
  const logs = listOf(record.logs).filter(isString).slice(-MAX_LOG_LINES);
  return present({
    ...run,
    script: boundedString(record.script, MAX_SCRIPT_CHARS),
    argsText: jsonText(record.args, MAX_ENTRY_CHARS),
    resultText: jsonText(record.result, MAX_TRANSCRIPT_CHARS),
    logs: logs.map((line) => line.slice(0, MAX_LOG_CHARS)),
    agents: agents.flatMap((raw) => {
      const agent = agentsById.get(raw.id);
      return agent ? projectAgentDetail(agent, raw, findPersistedSession(sessions, raw, agents.length)) : [];
    }),
  });
}
