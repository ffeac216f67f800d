/*
 * Keeps the list of subagent tasks that the view shows, fed from two sides: whole lists fetched
 * from the host, and single engine events passed to `showSubagents`. Both merge into the tasks
 * already held. `subagentEventsSupported`, learnt from a fetched list, decides which merge applies
 * and which events still count.
 */
import type { AgentEvent } from "@shared/engine/events";
import { followSubagents, isToolEvent } from "@shared/subagents/follow-subagents";
import { applyQuonSubagentList } from "@shared/subagents/quon-tasks";
import { type SubagentStatus, type SubagentTask, withStatus } from "@shared/subagents/subagent-task";
import {
  addNewSubagentTasks,
  stopRunningSubagentTasks,
  upsertSubagentTask,
} from "@shared/subagents/task-list";
import { watchRuntime } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";

export interface SubagentSlice {
  subagentTasks: SubagentTask[];
  /** The engine reports its subagents by event. */
  subagentEventsSupported: boolean;
  selectedSubagentTaskId: string | null;

  refreshSubagentTasks(): Promise<void>;
  selectSubagentTask(id: string | null): void;
  /** For the status that a transcript shows. */
  setSubagentTaskStatus(id: string, status: SubagentStatus): void;
}

export const createSubagentSlice = (store: Store): SubagentSlice => {
  const { bridge, get, set } = store;
  return {
    subagentTasks: [],
    subagentEventsSupported: false,
    selectedSubagentTaskId: null,

    async refreshSubagentTasks() {
      const runtimeId = get().activeSessionRuntimeId;
      if (!runtimeId) return;
      // The watch is on the runtime, so a reply that arrives after a switch to another one is
      // dropped.
      const isCurrent = watchRuntime(store);
      const list = await quietly(bridge.subagents.list(runtimeId));
      if (!list || !isCurrent()) return;
      // Read after the wait, not before, so that tasks which events added during the fetch are not
      // overwritten.
      const held = get().subagentTasks;
      set({
        subagentEventsSupported: list.supported,
        subagentTasks: list.supported
          ? applyQuonSubagentList(held, list.tasks)
          : addNewSubagentTasks(held, list.tasks),
      });
    },

    selectSubagentTask: (selectedSubagentTaskId) => set({ selectedSubagentTaskId }),

    setSubagentTaskStatus(id, status) {
      const { subagentTasks } = get();
      const task = subagentTasks.find((row) => row.id === id);
      // An unknown id or an unchanged status writes nothing, which spares subscribers a needless
      // update.
      if (task && task.status !== status) {
        set({ subagentTasks: upsertSubagentTask(subagentTasks, withStatus(task, status)) });
      }
    },
  };
};

/**
 * Runs for every engine event, including those without a handler of their own.
 */
export function showSubagents({ get, set }: Store, event: AgentEvent): void {
  const { oruEngine, subagentEventsSupported, subagentTasks: held } = get();
  const isQuon = oruEngine === "quon";
  // Such an engine's spawn tool returns at once while its subagents work on; their own events tell the rest.
  if (isQuon && subagentEventsSupported && isToolEvent(event)) return;
  const subagentTasks = followSubagents(held, event, isQuon ? "quon" : "oru-subagents");
  // The list is compared by identity, so `followSubagents` must return the held array itself when
  // an event changes nothing; a fresh copy would notify subscribers on every streamed piece of
  // text.
  if (subagentTasks !== held) set({ subagentTasks });
}

/** No subagent outlives its engine. */
export function stopShownSubagents({ get, set }: Store): void {
  const { subagentTasks: held } = get();
  const subagentTasks = stopRunningSubagentTasks(held);
  // Same rule as above: an untouched array means that nothing was running.
  if (subagentTasks !== held) set({ subagentTasks });
}
