/*
 * Turns the extension's snapshot of background runs into list rows and merges these into the rows
 * already shown. Each run is walked down to its leaves, and each leaf becomes a row; a run with no
 * leaves is a row itself. The rows carry the run's id in their transcript reference, and the merge
 * uses it to find the older rows that a listed run has outgrown.
 */
import { isObject } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { knownFields } from "@shared/util/records";
import { amountOf, firstText } from "./reported-values";
import {
  clipLabel,
  DEFAULT_SUBAGENT_NAME,
  normalizeSubagentStatus,
  type SubagentTask,
  withStatus,
} from "./subagent-task";
import { upsertSubagentTask } from "./task-list";
import { readWidgetRecord } from "./widget-line";

export const ORU_ASYNC_WIDGET_KEY = "subagent-async";

const SNAPSHOT_PREFIX = "ORU_SUBAGENT_ASYNC_JSON:";
const SNAPSHOT_KIND = "oru-subagents.async-status-snapshot";
/**
 * The run is depth 0, so nodes nine levels below it still become rows, but whatever lies beneath
 * those is ignored.
 */
const MAX_WALK_DEPTH = 8;
const RUN_LABEL_SEPARATOR = ", ";
const OVERFLOW_PREFIX = "+";

type RunNode = Record<string, unknown>;

/** The rows of the extension's snapshot of its background runs; undefined when the lines carry none. */
export function tasksFromOruAsyncWidget(lines: unknown): SubagentTask[] | undefined {
  const runs = readWidgetRecord(lines, SNAPSHOT_PREFIX, SNAPSHOT_KIND)?.runs;
  // An empty `runs` array gives an empty list, which is not the same as undefined for a snapshot
  // that can't be read.
  return Array.isArray(runs) ? runs.filter(isObject).flatMap(tasksOfRun) : undefined;
}

/** Runs that the snapshot no longer lists keep their last rows, so finished runs stay listed. */
export function replaceOruAsyncRuns(
  tasks: SubagentTask[],
  snapshot: readonly SubagentTask[],
): SubagentTask[] {
  if (snapshot.length === 0) return tasks;
  const runs = new Set(snapshot.map(asyncIdOf));
  const rows = new Set(snapshot.map(({ id }) => id));
  // A listed run loses the rows that the snapshot doesn't name: "a1" goes once "a1:c1" and "a1:c2"
  // arrive. Rows whose id is still listed stay here, so that the upsert replaces them in place.
  const kept = tasks.filter((task) => rows.has(task.id) || !runs.has(asyncIdOf(task)));
  return snapshot.reduce(upsertSubagentTask, kept);
}

function asyncIdOf({ transcriptRef }: SubagentTask): string | undefined {
  return transcriptRef.kind === "oru-async" ? transcriptRef.asyncId : undefined;
}

function tasksOfRun(run: RunNode): SubagentTask[] {
  const asyncId = firstText(run.id);
  if (!asyncId) return [];
  const leaves = leavesBelow(run, 0);
  if (leaves.length === 0) return [taskOfNode(run, asyncId)];
  const agents = agentNames(run, leaves.length);
  return leaves.map((leaf, index) => taskOfNode(leaf, asyncId, firstText(leaf.id), agents[index]));
}

function leavesBelow(node: RunNode, depth: number): RunNode[] {
  if (depth > MAX_WALK_DEPTH) return [];
  const children = listOf(node.children).filter(isObject);
  // A host step is dropped with everything beneath it; other groups give way to their leaves.
  return children
    .filter((child) => child.kind !== "host-step")
    .flatMap((child) => {
      const below = leavesBelow(child, depth + 1);
      // A subagent has a transcript of its own even when it has children.
      return child.kind === "subagent" || below.length === 0 ? [child, ...below] : below;
    });
}

/** A run's label lists its agents, but ends a long list with "+2 more". */
function agentNames(run: RunNode, leafCount: number): string[] {
  const names = firstText(run.label)?.split(RUN_LABEL_SEPARATOR) ?? [];
  // Names are matched to leaves by position, so the counts must agree. "a, b, +2 more" has three
  // parts, and without the "+" test a run of three leaves would name its last one "+2 more".
  return names.length === leafCount && !names.some((name) => name.startsWith(OVERFLOW_PREFIX)) ? names : [];
}

function taskOfNode(node: RunNode, asyncId: string, childId?: string, agentName?: string): SubagentTask {
  const label = firstText(node.label);
  const activity = recordOf(node.activity);
  const task: SubagentTask = {
    id: childId ? `${asyncId}:${childId}` : asyncId,
    source: "oru-subagents",
    agent: clipLabel(firstText(agentName, label) ?? DEFAULT_SUBAGENT_NAME),
    label: agentName && label && label !== agentName ? clipLabel(label) : "",
    status: "running",
    ...knownFields({
      currentTool: firstText(activity.currentTool),
      toolCount: amountOf(activity.toolCount),
      durationMs: durationOf(node),
    }),
    transcriptRef: { kind: "oru-async", asyncId, ...knownFields({ childId }) },
  };
  // An unknown state counts as running.
  return withStatus(task, normalizeSubagentStatus(node.state) ?? "running");
}

function durationOf(node: RunNode): number | undefined {
  const start = amountOf(node.startedAt);
  const end = amountOf(node.endedAt) ?? amountOf(node.updatedAt);
  // From 1000 to 4000 gives 3000; an end before the start gives a negative number, which
  // `amountOf` turns into undefined.
  return start === undefined || end === undefined ? undefined : amountOf(end - start);
}
