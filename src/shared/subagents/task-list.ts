/*
 * Holds the operations on the row list that don't depend on where a row came from: adding,
 * stopping, counting and choosing what to show. Rows are matched by id, and changes go into a new
 * array, never into the one passed in.
 */
import { type SubagentStatus, type SubagentTask, withStatus } from "./subagent-task";

/** Replaces the row with the same id in place, else appends. */
export function upsertSubagentTask(tasks: SubagentTask[], task: SubagentTask): SubagentTask[] {
  const index = tasks.findIndex(({ id }) => id === task.id);
  return index < 0 ? [...tasks, task] : tasks.with(index, task);
}

const countWith = (tasks: readonly SubagentTask[], status: SubagentStatus) =>
  tasks.filter((task) => task.status === status).length;

export function addNewSubagentTasks(tasks: SubagentTask[], listed: readonly SubagentTask[]): SubagentTask[] {
  // Known rows keep their state, even if the listed one differs.
  const isNew = ({ id }: SubagentTask) => !tasks.some((task) => task.id === id);
  return listed.filter(isNew).reduce(upsertSubagentTask, tasks);
}

export function countRunningSubagentTasks(tasks: readonly SubagentTask[]): number {
  return countWith(tasks, "running");
}

export function stopRunningSubagentTasks(tasks: SubagentTask[]): SubagentTask[] {
  // Returns the same list when nothing runs, so callers can tell that nothing changed.
  if (countRunningSubagentTasks(tasks) === 0) return tasks;
  return tasks.map((task) => (task.status === "running" ? withStatus(task, "stopped") : task));
}

export function summarizeSubagentTasks(tasks: readonly SubagentTask[]) {
  // Done and stopped rows count only towards the total.
  return { running: countWith(tasks, "running"), failed: countWith(tasks, "failed"), total: tasks.length };
}

/** The rows of the strip above the composer: what runs, and what this turn started. */
export function stripSubagentTasks(tasks: readonly SubagentTask[], knownAtTurnStart: ReadonlySet<string>) {
  // A finished row whose id was known at the turn's start is left out.
  return tasks.filter(({ id, status }) => status === "running" || !knownAtTurnStart.has(id));
}
