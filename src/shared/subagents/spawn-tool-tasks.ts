/*
 * Folds the start, update and end events of a spawn tool call into the rows of that call. Rows
 * belong to a call by `toolCallId`, and each change replaces the call's whole set. A start without
 * details gives one placeholder row whose id is the call's own; details that name subagents
 * replace it with a row for each. The end event settles whatever still runs.
 */
import { isObject } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { knownFields } from "@shared/util/records";
import { progressFields } from "./progress";
import { firstText } from "./reported-values";
import {
  clipLabel,
  DEFAULT_SUBAGENT_NAME,
  normalizeSubagentStatus,
  type SubagentSource,
  type SubagentStatus,
  type SubagentTask,
  withStatus,
} from "./subagent-task";
import type { TranscriptRef } from "./transcript-ref";

const SPAWN_TOOLS = new Set(["subagent", "subagent_wait", "task", "hub"]);
/**
 * The order is the priority: the first of these arguments that holds text names the agent. The
 * task arguments work the same way.
 */
const AGENT_ARGUMENTS = ["agent", "agentType", "subagent_type", "name", "type"];
const TASK_ARGUMENTS = ["task", "prompt", "description", "instructions", "message"];
const MANAGEMENT_MODE = "management";

export interface SpawnToolEvent {
  toolCallId: string;
  args?: unknown;
  details?: unknown;
  phase: "start" | "update" | "end";
  isError: boolean;
  source: SubagentSource;
}

export function isSubagentTool(toolName: string): boolean {
  return SPAWN_TOOLS.has(toolName);
}

/** Folds one event of a spawn tool into the rows; the same list when it changes nothing. */
export function applySubagentToolEvent(tasks: SubagentTask[], event: SpawnToolEvent): SubagentTask[] {
  const own = tasks.filter(({ toolCallId }) => toolCallId === event.toolCallId);
  const replaceOwn = (rows: SubagentTask[]) => replaceRowsOfCall(tasks, event.toolCallId, rows);
  // An earlier event may already have added a row before the call proved to be management, so the
  // rows are removed, not just left unmade.
  if (isManagementCall(event)) return replaceOwn([]);

  const detailed = tasksFromToolDetails(event, own);
  // The background run already has rows from another origin, so a row for the launch would show it
  // twice.
  if (isLaunchOfListedRun(detailed, tasks, event)) return replaceOwn([]);
  if (detailed.length > 0) return replaceOwn(detailed);
  // An update without details has nothing to add; the rows of the start stay.
  if (event.phase === "update") return tasks;

  // True if the call has no rows or only its placeholder, so no subagent is known to have started.
  // Rows from details, such as "call1:0", stay and are marked failed below.
  const spawnFailed =
    event.phase === "end" && event.isError && own.every(({ id }) => id === event.toolCallId);
  if (spawnFailed) return replaceOwn([]);
  if (event.phase === "start") return replaceOwn([taskFromArguments(event, "running")]);
  // A failed call without rows has already returned above, so "done" is right here.
  if (own.length === 0) return replaceOwn([taskFromArguments(event, "done")]);
  if (!own.some(({ status }) => status === "running")) return tasks;
  return replaceOwn(
    own.map((task) => (task.status === "running" ? withStatus(task, endStatus(event)) : task)),
  );
}

/** Status, list, stop and the like go through the spawn tool too, but start no subagent. */
function isManagementCall({ args, details }: SpawnToolEvent): boolean {
  return firstText(recordOf(args).action) !== undefined || recordOf(details).mode === MANAGEMENT_MODE;
}

function isLaunchOfListedRun(
  rows: SubagentTask[],
  tasks: SubagentTask[],
  { toolCallId }: SpawnToolEvent,
): boolean {
  // Only the single row built from an `asyncId` keeps the call's id and has this kind of
  // reference.
  const launched = rows.length === 1 && rows[0]?.id === toolCallId ? rows[0].transcriptRef : undefined;
  if (launched?.kind !== "oru-async") return false;
  return tasks.some(
    ({ toolCallId: otherCall, transcriptRef: other }) =>
      otherCall !== toolCallId && other.kind === "oru-async" && other.asyncId === launched.asyncId,
  );
}

function replaceRowsOfCall(tasks: SubagentTask[], toolCallId: string, rows: SubagentTask[]): SubagentTask[] {
  const first = tasks.findIndex((task) => task.toolCallId === toolCallId);
  if (first < 0) return rows.length > 0 ? [...tasks, ...rows] : tasks;
  // The new rows take the place of the call's first one. No row of the call comes before it, so
  // the index still holds after the filter: x, c, y, c becomes x, new, y.
  return tasks.filter((task) => task.toolCallId !== toolCallId).toSpliced(first, 0, ...rows);
}

function tasksFromToolDetails(event: SpawnToolEvent, own: SubagentTask[]): SubagentTask[] {
  const details = recordOf(event.details);
  const spawn = taskFromArguments(event, "running", own);
  const asyncId = firstText(details.asyncId);
  // A background launch gives one row that refers to the run, and any progress or results in the
  // details are ignored.
  if (event.source === "oru-subagents" && asyncId)
    return [{ ...spawn, transcriptRef: { kind: "oru-async", asyncId } }];

  const progress = listOf(details.progress);
  const results = listOf(details.results);
  // The two lists are paired by index and may differ in length: one progress entry and three
  // results give three rows.
  return Array.from({ length: Math.max(progress.length, results.length) }, (_, index) => {
    const result = recordOf(results[index]);
    // Takes the live entry at this index, or the progress kept inside the result when there is
    // none.
    const entry = recordOf([progress[index], result.progress].find(isObject));
    const reported =
      normalizeSubagentStatus(entry.status) ?? normalizeSubagentStatus(result.status) ?? "running";
    const task: SubagentTask = {
      ...spawn,
      id: firstText(entry.id) ?? `${event.toolCallId}:${index}`,
      agent: firstText(entry.agent, result.agent) ?? spawn.agent,
      label: clipLabel(firstText(entry.description, entry.task, result.task) ?? spawn.label),
      ...progressFields(entry),
      transcriptRef: spawnReference(event.source, firstText(result.sessionFile)),
    };
    // Nothing may stay running after the end: an entry last reported as "paused" counts as running
    // and becomes done, or failed on an error.
    return withStatus(task, event.phase === "end" && reported === "running" ? endStatus(event) : reported);
  });
}

/** The end event repeats no arguments, so the call's only row so far stands in for them. */
function taskFromArguments(
  event: SpawnToolEvent,
  status: SubagentStatus,
  own: SubagentTask[] = [],
): SubagentTask {
  const args = recordOf(event.args);
  // With several rows it would be unclear whose agent and label to take, so none is used.
  const earlier = own.length === 1 ? own[0] : undefined;
  return {
    id: event.toolCallId,
    source: event.source,
    agent: firstText(...AGENT_ARGUMENTS.map((key) => args[key]), earlier?.agent) ?? DEFAULT_SUBAGENT_NAME,
    label: clipLabel(firstText(...TASK_ARGUMENTS.map((key) => args[key]), earlier?.label) ?? ""),
    status,
    toolCallId: event.toolCallId,
    transcriptRef: spawnReference(event.source),
  };
}

function spawnReference(source: SubagentSource, sessionFile?: string): TranscriptRef {
  // The kind "none" also marks the row as a guess, which `applyQuonSubagentList` removes once the
  // engine lists its subagents.
  return source === "quon" ? { kind: "none" } : { kind: "oru-foreground", ...knownFields({ sessionFile }) };
}

function endStatus({ isError }: SpawnToolEvent): SubagentStatus {
  return isError ? "failed" : "done";
}
