/*
 * Reduces a parsed run file to the bounded summary that the rest of the program works with.
 * projectRun checks the required fields, then builds the agents through rawAgents and
 * projectAgent; toTokenUsage serves the run and its agents alike. A wrong optional field is left
 * out or gets a default, while a missing required one rejects the agent or the run that it belongs
 * to.
 */
import { isObject, isString } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { RUN_STATUSES } from "@shared/workflows/workflow-control";
import {
  AGENT_STATUSES,
  type WorkflowAgent,
  type WorkflowRunSummary,
  type WorkflowTokenUsage,
} from "@shared/workflows/workflow-run";
import { MAX_AGENTS_PER_RUN, MAX_NAME_CHARS, MAX_PHASES_PER_RUN, MAX_PREVIEW_CHARS } from "./limits";
import { booleanValue, boundedString, nameValue, numberValue, present } from "./values";

/** A run file's object, as the extension wrote it. */
export type WorkflowRunRecord = Record<string, unknown>;

/** What the file alone says of a run. */
export type RecordedRun = Omit<WorkflowRunSummary, "workspaceId" | "workspaceName" | "cwd">;

function toTokenUsage(value: unknown): WorkflowTokenUsage | undefined {
  const raw = recordOf(value);
  const [input, output, total] = [raw.input, raw.output, raw.total].map(numberValue);
  // Compared with undefined because zero is a valid count: input 0, output 5 and total 5 are kept,
  // but without a total the whole usage is dropped.
  if (input === undefined || output === undefined || total === undefined) return undefined;
  const [cost, cacheRead, cacheWrite] = [raw.cost, raw.cacheRead, raw.cacheWrite].map(numberValue);
  return present({ input, output, total, cost, cacheRead, cacheWrite });
}

function projectAgent(raw: Record<string, unknown>): WorkflowAgent | undefined {
  const id = numberValue(raw.id);
  const label = nameValue(raw.label);
  // An id of 0 is valid, whereas an empty label is not.
  if (id === undefined || !label) return undefined;
  // A status that isn't in the list becomes "queued". Of the history the summary tells just
  // whether there is one, which keeps transcripts out of it.
  return present({
    id,
    callId: nameValue(raw.callId),
    label,
    phase: nameValue(raw.phase),
    status: AGENT_STATUSES.find((status) => status === raw.status) ?? "queued",
    error: boundedString(raw.error),
    errorCode: nameValue(raw.errorCode),
    recoverable: booleanValue(raw.recoverable),
    hasHistory: listOf(raw.history).length > 0,
    resultPreview: boundedString(raw.resultPreview, MAX_PREVIEW_CHARS),
    tokens: numberValue(raw.tokens),
    model: nameValue(raw.model),
    startedAt: nameValue(raw.startedAt),
    endedAt: nameValue(raw.endedAt),
    tokenUsage: toTokenUsage(raw.tokenUsage),
  });
}

/**
 * The limit comes before the filter: of 2,500 items the first 2,000 are looked at, and if three of
 * those are no objects, 1,997 remain.
 */
export const rawAgents = (raw: WorkflowRunRecord) =>
  listOf(raw.agents).slice(0, MAX_AGENTS_PER_RUN).filter(isObject);

/** Null for a record that lacks its id, its name or one of its times. */
export function projectRun(raw: WorkflowRunRecord): RecordedRun | null {
  const required = [raw.runId, raw.workflowName, raw.startedAt, raw.updatedAt];
  // map also passes an index, which nameValue ignores. boundedString in its place would take that
  // index for its maximum length. The times are checked for being text, not for being dates.
  const [runId, workflowName, startedAt, updatedAt] = required.map(nameValue);
  if (!runId || !workflowName || !startedAt || !updatedAt) return null;
  // An unrecognized status becomes "unknown". An agent that projectAgent rejects is dropped
  // without costing the run its place.
  return present({
    runId,
    workflowName,
    sessionId: nameValue(raw.sessionId),
    status: RUN_STATUSES.find((status) => status === raw.status) ?? "unknown",
    pauseReason: boundedString(raw.pauseReason),
    resetHint: boundedString(raw.resetHint),
    phases: listOf(raw.phases)
      .slice(0, MAX_PHASES_PER_RUN)
      .filter(isString)
      .map((phase) => phase.slice(0, MAX_NAME_CHARS)),
    currentPhase: nameValue(raw.currentPhase),
    agents: rawAgents(raw).flatMap((agent) => projectAgent(agent) ?? []),
    startedAt,
    updatedAt,
    durationMs: numberValue(raw.durationMs),
    tokenUsage: toTokenUsage(raw.tokenUsage),
  });
}
