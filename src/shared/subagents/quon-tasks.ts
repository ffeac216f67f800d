/*
 * Builds and updates the rows of subagents that a Quon engine reports, whether in its answer to a
 * list request or by lifecycle and progress events. Each path reads an id, agent, label and status
 * from loose records and passes them through one row builder, and the upsert then matches rows by
 * id. Reports without an id are ignored.
 */
import { isObject } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { progressFields } from "./progress";
import { firstText } from "./reported-values";
import {
  clipLabel,
  DEFAULT_SUBAGENT_NAME,
  normalizeSubagentStatus,
  type SubagentStatus,
  type SubagentTask,
  withStatus,
} from "./subagent-task";
import { upsertSubagentTask } from "./task-list";

interface QuonFields {
  agent?: string;
  label?: string;
  status: SubagentStatus;
}

function quonTask(
  id: string,
  { agent, label, status }: QuonFields,
  progress?: Record<string, unknown>,
  existing?: SubagentTask,
): SubagentTask {
  // The existing row is spread first, so whatever a report leaves out keeps its earlier value,
  // including the numbers when no progress is given.
  const task: SubagentTask = {
    ...existing,
    id,
    source: "quon",
    agent: agent ?? existing?.agent ?? DEFAULT_SUBAGENT_NAME,
    label: clipLabel(label ?? existing?.label ?? ""),
    status,
    ...(progress && progressFields(progress)),
    transcriptRef: { kind: "quon", subagentId: id },
  };
  return withStatus(task, status);
}

/** The rows of the engine's answer to "get_subagents". */
export function tasksFromQuonSubagents(data: unknown): SubagentTask[] {
  return listOf(recordOf(data).subagents)
    .filter(isObject)
    .flatMap((subagent) => {
      const id = firstText(subagent.id);
      if (!id) return [];
      const fields = {
        agent: firstText(subagent.agent),
        label: firstText(subagent.description, subagent.task),
        status: normalizeSubagentStatus(subagent.status) ?? "running",
      };
      return quonTask(id, fields, recordOf(subagent.progress));
    });
}

export function applyQuonLifecycle(tasks: SubagentTask[], payload: unknown): SubagentTask[] {
  const report = recordOf(payload);
  const id = firstText(report.id);
  const status = normalizeSubagentStatus(report.status);
  // An unknown status changes nothing here, while the list and progress reports count it as
  // running.
  if (!id || !status) return tasks;
  const existing = tasks.find((task) => task.id === id);
  const fields = { agent: firstText(report.agent), label: firstText(report.description), status };
  return upsertSubagentTask(tasks, quonTask(id, fields, undefined, existing));
}

export function applyQuonProgress(tasks: SubagentTask[], payload: unknown): SubagentTask[] {
  const report = recordOf(payload);
  const progress = recordOf(report.progress);
  const id = firstText(progress.id);
  if (!id) return tasks;
  const existing = tasks.find((task) => task.id === id);
  // A late report never revives a finished row.
  const status = isFinished(existing)
    ? existing.status
    : (normalizeSubagentStatus(progress.status) ?? "running");
  // The task text labels only a new row. A label given here wins over the existing one, so a later
  // report would otherwise replace a description with the task.
  const label = firstText(progress.description, existing ? undefined : report.task);
  const fields = { agent: firstText(report.agent), label, status };
  // Numbers are taken only while the row runs; a row that has ended keeps the ones it had.
  return upsertSubagentTask(
    tasks,
    quonTask(id, fields, status === "running" ? progress : undefined, existing),
  );
}

/** An engine that answers the list reports by events too, so the rows guessed from its spawn tool go. */
export function applyQuonSubagentList(
  tasks: SubagentTask[],
  listed: readonly SubagentTask[],
): SubagentTask[] {
  // Spawn tool rows of this source have no transcript to refer to, while rows built in this module
  // refer to their subagent.
  const isGuessed = (task: SubagentTask) => task.source === "quon" && task.transcriptRef.kind === "none";
  const reported = tasks.some(isGuessed) ? tasks.filter((task) => !isGuessed(task)) : tasks;
  // A finished row stays as it is even if the answer still calls it running. Ids not yet in the
  // list count as unfinished and are appended.
  return listed
    .filter(({ id }) => !isFinished(reported.find((task) => task.id === id)))
    .reduce(upsertSubagentTask, reported);
}

function isFinished(
  task: SubagentTask | undefined,
): task is SubagentTask & { status: "done" | "failed" | "stopped" } {
  return task !== undefined && task.status !== "running";
}
