import { applyQuonSubagentList } from "@shared/subagents/quon-tasks";
import { type SubagentStatus, type SubagentTask, withStatus } from "@shared/subagents/subagent-task";
import { upsertSubagentTask } from "@shared/subagents/task-list";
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
      const isCurrent = watchRuntime(store);
      const list = await quietly(bridge.subagents.list(runtimeId));
      if (!list || !isCurrent()) return;
      const held = get().subagentTasks;
      set({
        subagentEventsSupported: list.supported,
        subagentTasks: list.supported ? applyQuonSubagentList(held, list.tasks) : held,
      });
    },

    selectSubagentTask: (selectedSubagentTaskId) => set({ selectedSubagentTaskId }),

    setSubagentTaskStatus(id, status) {
      const { subagentTasks } = get();
      const task = subagentTasks.find((row) => row.id === id);
      if (task && task.status !== status) {
        set({ subagentTasks: upsertSubagentTask(subagentTasks, withStatus(task, status)) });
      }
    },
  };
};
