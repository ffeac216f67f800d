import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { AGENT_ENGINE_KINDS } from "@shared/engine/engine-kind";
import { createStaleGuard } from "@shared/util/stale-guard";
import { LOOK_AFTER_CHANGE_MS, LOOK_WHILE_RUNNING_MS } from "./limits";
import { workflowProjectKey } from "./workflow-paths";
import { listWorkflowRuns } from "./workflow-runs";
import type { WorkflowWorkspace } from "./workflow-workspaces";

type Workspaces = Pick<WorkspaceManager, "getWorkspaces" | "tabs">;

/** Where the extension of a live engine keeps its runs. */
function placesAtWork(workspaces: Workspaces): WorkflowWorkspace[] {
  const hasEngine = ({ id }: { id: string }) => workspaces.tabs.inWorkspace(id).some(({ isLive }) => isLive);
  const atWork = workspaces.getWorkspaces().filter(hasEngine);
  return AGENT_ENGINE_KINDS.flatMap((workflowEngine) =>
    atWork.map(({ id, name, path }) => {
      return { id, name, path, projectKey: workflowProjectKey(path), workflowEngine };
    }),
  );
}

/**
 * Tells the tabs of the workflows that their engines work on: those raise no event, and would end with the engine.
 * Returns what has it look again, for a change that no tab shows.
 */
export function followRunningWorkflows(workspaces: Workspaces): () => void {
  const { tabs } = workspaces;
  const looks = createStaleGuard();
  let changedAt = 0;
  let next: NodeJS.Timeout | undefined;

  function lookIn(ms: number): void {
    clearTimeout(next);
    next = setTimeout(look, ms).unref();
  }

  async function look(): Promise<void> {
    const isLatest = looks.begin();
    const runs = await listWorkflowRuns(placesAtWork(workspaces));
    if (!isLatest()) return;
    for (const tab of tabs.all) {
      const { sessionId } = tab.snapshot();
      const run = runs.find((each) => each.status === "running" && each.sessionId === sessionId);
      tab.noteWorkflow(Date.parse(run?.updatedAt ?? "") || 0);
    }
    const isAtWork = tabs.all.some((tab) => tab.snapshot().worksInBackground);
    // A run's file may come a moment after the message that began it.
    const hasJustChanged = Date.now() - changedAt < LOOK_WHILE_RUNNING_MS;
    if (isAtWork || hasJustChanged) lookIn(LOOK_WHILE_RUNNING_MS);
  }

  function noteChange(): void {
    changedAt = Date.now();
    lookIn(LOOK_AFTER_CHANGE_MS);
  }

  tabs.onSessionRuntime(noteChange);
  return noteChange;
}
