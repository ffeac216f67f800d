import type { RuntimeTable } from "@main/workspaces/runtimes/runtime-table";
import { createStaleGuard } from "@shared/util/stale-guard";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { LOOK_AFTER_CHANGE_MS, LOOK_WHILE_RUNNING_MS } from "./limits";

/** Tells the tabs of the workflows that their engines work on: those raise no event, and would end with the engine. */
export function followRunningWorkflows(tabs: RuntimeTable, list: () => Promise<WorkflowRunSummary[]>): void {
  const looks = createStaleGuard();
  let changedAt = 0;
  let next: NodeJS.Timeout | undefined;

  function lookIn(ms: number): void {
    clearTimeout(next);
    next = setTimeout(look, ms).unref();
  }

  async function look(): Promise<void> {
    const isLatest = looks.begin();
    const running = (await list()).filter(({ status }) => status === "running");
    if (!isLatest()) return;
    for (const tab of tabs.all) {
      const run = running.find(({ sessionId }) => sessionId === tab.snapshot().sessionId);
      tab.noteWorkflow(Date.parse(run?.updatedAt ?? "") || 0);
    }
    const isAtWork = tabs.all.some((tab) => tab.snapshot().worksInBackground);
    // A run's file may come a moment after the message that began it.
    const hasJustChanged = Date.now() - changedAt < LOOK_WHILE_RUNNING_MS;
    if (isAtWork || hasJustChanged) lookIn(LOOK_WHILE_RUNNING_MS);
  }

  tabs.onSessionRuntime(() => {
    changedAt = Date.now();
    lookIn(LOOK_AFTER_CHANGE_MS);
  });
}
