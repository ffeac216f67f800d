/*
 * Routes each engine event to the code that folds it into the subagent rows. Spawn tool events,
 * the Quon engine's own reports and the background run widget each have their own path, and other
 * events leave the rows as they are. The list is passed in and returned, so no state is kept here.
 */
import type { AgentEvent, EventOfType } from "@shared/engine/events";
import { ORU_ASYNC_WIDGET_KEY, replaceOruAsyncRuns, tasksFromOruAsyncWidget } from "./async-run-tasks";
import { applyQuonLifecycle, applyQuonProgress } from "./quon-tasks";
import { applySubagentToolEvent, isSubagentTool, type SpawnToolEvent } from "./spawn-tool-tasks";
import type { SubagentSource, SubagentTask } from "./subagent-task";

type WidgetEvent = Extract<AgentEvent, { method: "setWidget" }>;
/**
 * Built from the phases of `SpawnToolEvent`, so both follow the same set of names.
 */
type ToolEvent = EventOfType<`tool_execution_${SpawnToolEvent["phase"]}`>;

/**
 * The guard tests only the prefix, so it is right only while start, update and end are the event
 * types that carry it.
 */
export function isToolEvent(event: AgentEvent): event is ToolEvent {
  return event.type.startsWith("tool_execution_");
}

/** It tells of every background run there is; without any, the extension takes the widget away. */
export function isRunSnapshot(event: AgentEvent): event is WidgetEvent {
  const isWidget = event.type === "extension_ui_request" && event.method === "setWidget";
  return isWidget && event.widgetKey === ORU_ASYNC_WIDGET_KEY;
}

/** The rows after one event of their engine; the same list when it changes nothing. */
export function followSubagents(
  tasks: SubagentTask[],
  event: AgentEvent,
  source: SubagentSource,
): SubagentTask[] {
  // Tool events leave first, which narrows the type for the switch below.
  if (isToolEvent(event)) return followSpawnTool(tasks, event, source);
  switch (event.type) {
    case "subagent_lifecycle":
      return applyQuonLifecycle(tasks, event.payload);
    case "subagent_progress":
      return applyQuonProgress(tasks, event.payload);
  }
  // Undefined leaves the rows alone, both for other events and for a widget without a readable
  // snapshot.
  const runs = isRunSnapshot(event) ? tasksFromOruAsyncWidget(event.widgetLines) : undefined;
  return runs ? replaceOruAsyncRuns(tasks, runs) : tasks;
}

function followSpawnTool(tasks: SubagentTask[], event: ToolEvent, source: SubagentSource): SubagentTask[] {
  if (!isSubagentTool(event.toolName)) return tasks;
  const call = { toolCallId: event.toolCallId, source };
  switch (event.type) {
    case "tool_execution_start":
      return applySubagentToolEvent(tasks, { ...call, args: event.args, phase: "start", isError: false });
    case "tool_execution_update": {
      const { args, partialResult } = event;
      const details = partialResult?.details;
      return applySubagentToolEvent(tasks, { ...call, args, details, phase: "update", isError: false });
    }
    case "tool_execution_end": {
      // No arguments are passed on at the end; the agent and label then come from the call's
      // earlier row.
      const details = event.result?.details;
      return applySubagentToolEvent(tasks, {
        ...call,
        details,
        phase: "end",
        isError: event.isError === true,
      });
    }
  }
}
