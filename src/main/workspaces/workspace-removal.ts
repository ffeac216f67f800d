import type { WorkspaceRecord, WorkspaceRemovalResult } from "@shared/workspaces/workspace";
import { releaseLinkedTask } from "./linked/linked-task-tabs";
import { announceActiveWorkspace } from "./workspace-list";
import type { WorkspaceState } from "./workspace-state";
import { releaseWorktree } from "./worktrees/worktree-tabs";

/** Waits for the processes, since a folder can't be removed on Windows while one works in it. */
async function endEngines({ engines, runtimes }: WorkspaceState, workspaceId: string): Promise<void> {
  const ending = runtimes.inWorkspace(workspaceId);
  for (const runtime of ending) runtimes.discard(runtime);
  await Promise.all([engines.discard(workspaceId), ...ending.map(({ engine }) => engine.stopAndWait())]);
}

async function releaseCheckouts(
  state: WorkspaceState,
  record: WorkspaceRecord,
): Promise<WorkspaceRemovalResult> {
  if (record.linkedTask) return releaseLinkedTask(state, record.id);
  return record.kind === "worktree" ? releaseWorktree(record) : {};
}

/** Never deletes a session file, a branch, a project folder or a checkout that holds changes. */
export async function removeWorkspace(state: WorkspaceState, workspaceId: string) {
  const { registry, runtimes, files } = state;
  const record = registry.require(workspaceId);
  await endEngines(state, workspaceId);
  files.discard(workspaceId);
  const result = await releaseCheckouts(state, record);

  registry.remove(workspaceId);
  const wasActive = registry.activeId === workspaceId;
  if (wasActive) registry.activeId = registry.all[0]?.id ?? null;
  // The workspace was still listed during the waits above, so a tab may have been opened in it meanwhile.
  await Promise.all([endEngines(state, workspaceId), registry.save()]);
  if (wasActive) {
    announceActiveWorkspace(state);
    runtimes.announceActive(null);
  }
  state.removed.emit(workspaceId);
  return result;
}
