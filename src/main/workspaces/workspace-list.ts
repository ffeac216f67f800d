/*
 * Loads, adds, activates, renames and moves workspaces as functions over a shared
 * `WorkspaceState`. Each changes the registry in memory first and then saves it. Watchers and
 * listeners are told of a new active workspace only once its file service exists.
 */
import { pathExists } from "@main/util/path-exists";
import { t } from "@shared/i18n/translate";
import { MAX_WORKSPACE_NAME_LENGTH, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { type NewWorkspace, newWorkspaceId } from "./workspace-registry";
import { equipWorkspace, type WorkspaceState } from "./workspace-state";

export async function loadWorkspaces(state: WorkspaceState): Promise<void> {
  await state.registry.load();
  for (const record of state.registry.all) equipWorkspace(state, record);
  // Comes last, because the watchers need the active workspace's file service.
  state.files.rearm();
}

/** Lists a new workspace without making it active. */
export async function addWorkspace(state: WorkspaceState, fields: NewWorkspace): Promise<WorkspaceRecord> {
  const record = state.registry.create(fields);
  equipWorkspace(state, record);
  // Without an undo a failed save is only logged, and the record stays listed for this run.
  await state.registry.save();
  return record;
}

export function announceActiveWorkspace({ registry, files, activeChanged }: WorkspaceState): void {
  files.rearm();
  activeChanged.emit(registry.activeId);
}

export async function createWorkspace(state: WorkspaceState, name: string, path: string) {
  const { registry } = state;
  const listed = registry.findByFolder(path);
  if (listed) return setActiveWorkspace(state, listed.id);

  const id = newWorkspaceId();
  // Looks the record up instead of testing for null, since a stored active id may name no record.
  const becomesActive = !registry.find(registry.activeId);
  // Set ahead of `addWorkspace`, so that its one save stores both the record and the active id.
  if (becomesActive) registry.activeId = id;
  const record = await addWorkspace(state, { id, name, path, kind: "folder" });
  if (becomesActive) announceActiveWorkspace(state);
  return record;
}

export async function setActiveWorkspace(state: WorkspaceState, workspaceId: string) {
  const { registry, runtimes } = state;
  // Throws for an unknown id before anything has changed.
  const record = registry.update(workspaceId, { lastActiveAt: Date.now() });
  const changed = registry.activeId !== workspaceId;
  // Read before `activeId` moves, to tell `announceActive` which runtime was active until now.
  const previousRuntime = runtimes.active;
  registry.activeId = workspaceId;
  await registry.save();
  if (changed) announceActiveWorkspace(state);
  runtimes.announceActive(previousRuntime);
  return record;
}

export async function renameWorkspace({ registry }: WorkspaceState, workspaceId: string, newName: string) {
  const record = registry.require(workspaceId);
  if (record.kind === "hosted" || record.hostedBinding) throw new Error("Hosted rename requires Morlex");
  const name = newName.trim();
  // Measured after trimming, so outer spaces don't count and a blank name is refused.
  if (!name || name.length > MAX_WORKSPACE_NAME_LENGTH) throw new Error("Invalid workspace name");

  registry.update(workspaceId, { name });
  try {
    await registry.save(true);
  } catch (error) {
    // If "A" became "B" and a later call made it "C" during the wait, "C" stays; only "B" goes
    // back to "A".
    if (registry.find(workspaceId)?.name === name) registry.update(workspaceId, { name: record.name });
    throw error;
  }
}

export async function changeWorkspacePath(state: WorkspaceState, workspaceId: string, path: string) {
  const { registry, engines, runtimes, files } = state;
  // Every refusal comes before the first change, so a rejected call leaves the record, engines and
  // files as they were.
  const { kind } = registry.require(workspaceId);
  if (kind === "worktree") throw new Error(t("errors.workspace.managedWorktreeCannotChangeFolder"));
  if (kind === "repoSet") throw new Error(t("errors.workspace.repoSetCannotChangeFolder"));
  if (!(await pathExists(path))) throw new Error(t("errors.workspace.folderMissing", { path }));

  registry.update(workspaceId, { path });
  // An engine's working folder is fixed when it is spawned.
  engines.of(workspaceId)?.stop();
  // Tabs have engines of their own, apart from the workspace's, and these must leave the old
  // folder too.
  for (const runtime of runtimes.inWorkspace(workspaceId)) runtime.stop();
  files.moveTo(workspaceId, path);
  await registry.save();
}
