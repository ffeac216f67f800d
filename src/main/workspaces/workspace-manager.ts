import { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { moveFileEdits } from "@main/files/kept-edits";
import { resourcePath } from "@main/util/installation";
import { pathExists } from "@main/util/path-exists";
import { realFolder } from "@main/util/real-folder";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { createEmitter } from "@shared/util/emitter";
import {
  isHostedWorkspace,
  MAX_WORKSPACE_NAME_LENGTH,
  type WorkspaceRecord,
  type WorkspaceRemovalResult,
} from "@shared/workspaces/workspace";
import { LinkedTaskTabs } from "./linked/linked-task-tabs";
import { RuntimeTable } from "./runtimes/runtime-table";
import type { SessionRuntime } from "./runtimes/session-runtime";
import { WorkspaceFiles } from "./workspace-files";
import { type NewWorkspace, WorkspaceRegistry } from "./workspace-registry";
import { releaseWorktree } from "./worktrees/managed-worktrees";

/**
 * The host's workspaces. It does what touches several of its parts, as adding, activating and removing one;
 * for all else callers go to the part they need.
 */
export class WorkspaceManager {
  readonly registry = new WorkspaceRegistry();
  readonly files = new WorkspaceFiles(this.registry);
  readonly linkedTasks = new LinkedTaskTabs(this);
  readonly tabs: RuntimeTable;

  private readonly activeChanged = createEmitter<[workspaceId: string | null]>();
  private readonly removed = createEmitter<[workspaceId: string]>();
  readonly onActiveWorkspaceChanged = this.activeChanged.on;
  readonly onWorkspaceRemoved = this.removed.on;

  /** Answers for a workspace without a tab. It is never started: an engine that runs always has a tab. */
  private readonly stoppedEngine = new OruRpcManager();

  constructor(resolveAgentResource: (fileName: string) => string = resourcePath) {
    this.tabs = new RuntimeTable(this.registry, resolveAgentResource);
  }

  async initialize(): Promise<void> {
    await this.registry.load();
    for (const { id, path } of this.registry.all) this.files.ensure(id, path);
    this.files.rearm();
  }

  /** At quit: tells every engine and watcher to stop, and waits only for those that may be running a command. */
  async stopAll(): Promise<void> {
    const tabs = this.tabs.all;
    for (const tab of tabs) void this.tabs.discard(tab);
    this.files.stopAll();
    await Promise.all(tabs.map((tab) => tab.commandsSettled()));
  }

  /** Most recently active first. */
  getWorkspaces(): WorkspaceRecord[] {
    return this.registry.all.toSorted((a, b) => b.lastActiveAt - a.lastActiveAt);
  }

  getWorkspace(workspaceId: string): WorkspaceRecord | null {
    return this.registry.find(workspaceId);
  }

  getActiveWorkspace(): WorkspaceRecord | null {
    return this.registry.find(this.registry.activeId);
  }

  getActiveWorkspaceId(): string | null {
    return this.registry.activeId;
  }

  async activeWorkspacePathExists(): Promise<boolean> {
    const active = this.getActiveWorkspace();
    return active !== null && pathExists(active.path);
  }

  /** The folder the file, diff and git panels show: of a linked task, its focused repository. */
  getPanelRoot(workspaceId: string): string | null {
    const workspace = this.getWorkspace(workspaceId);
    return workspace && (this.linkedTasks.focusedRepo(workspace)?.workPath ?? workspace.path);
  }

  getActivePanelRoot(): string | null {
    const active = this.getActiveWorkspace();
    return active && this.getPanelRoot(active.id);
  }

  /** The engine object of the workspace's active tab; a stopped one while it has no tab. */
  getOruManager(workspaceId: string): OruRpcManager | null {
    return this.tabs.activeIn(workspaceId)?.engine ?? (this.getWorkspace(workspaceId) && this.stoppedEngine);
  }

  getActiveOruManager(): OruRpcManager | null {
    return this.registry.activeId === null ? null : this.getOruManager(this.registry.activeId);
  }

  /** Lists a new workspace without making it active. A lenient call lists it for this run where it can't be stored. */
  async addWorkspace(fields: NewWorkspace, { lenient = false } = {}): Promise<WorkspaceRecord> {
    const { registry, files } = this;
    const record = registry.create(fields);
    files.ensure(record.id, record.path);
    const undo = () => {
      registry.remove(record.id);
      if (registry.activeId === record.id) registry.activeId = null;
      files.discard(record.id);
    };
    await registry.save(lenient ? undefined : undo);
    return record;
  }

  /** A folder that is already listed is made active instead. */
  async createWorkspace(
    name: string,
    path: string,
    options?: { lenient: boolean },
  ): Promise<WorkspaceRecord> {
    const { registry } = this;
    // A listed folder needn't answer. Another one may be listed by a second call during the wait.
    const realPath = registry.findByFolder(path) ? path : await realFolder(path);
    const listed = registry.findByFolder(path);
    if (listed) return this.setActiveWorkspace(listed.id);

    const id = registry.idForFolder(path, realPath);
    const becomesActive = !this.getActiveWorkspace();
    if (becomesActive) registry.activeId = id;
    const record = await this.addWorkspace({ id, name, path, kind: "folder" }, options);
    if (becomesActive) this.announceActiveWorkspace();
    return record;
  }

  async setActiveWorkspace(workspaceId: string): Promise<WorkspaceRecord> {
    const { registry, tabs } = this;
    const record = registry.update(workspaceId, { lastActiveAt: Date.now() });
    const changed = registry.activeId !== workspaceId;
    const previousTab = tabs.active;
    registry.activeId = workspaceId;
    // A full disk keeps nobody from turning to another workspace.
    await registry.save();
    if (changed) this.announceActiveWorkspace();
    tabs.announceActive(previousTab);
    return record;
  }

  /** Shows a workspace with a session file, or with a new session for null. Starting the tab is up to the caller. */
  async activateSession(workspaceId: string, sessionPath: string | null): Promise<SessionRuntime> {
    if (this.registry.activeId !== workspaceId) await this.setActiveWorkspace(workspaceId);
    return this.tabs.open(workspaceId, sessionPath);
  }

  async renameWorkspace(workspaceId: string, newName: string): Promise<void> {
    if (isHostedWorkspace(this.registry.require(workspaceId)))
      throw new Error("Hosted rename requires Morlex");
    const name = newName.trim();
    if (!name || name.length > MAX_WORKSPACE_NAME_LENGTH) throw new Error("Invalid workspace name");
    await this.registry.change(workspaceId, { name });
  }

  async changeWorkspacePath(workspaceId: string, path: string): Promise<void> {
    const { kind, path: before, earlierFolders = [] } = this.registry.require(workspaceId);
    if (kind === "worktree") throw new Error(t("errors.workspace.managedWorktreeCannotChangeFolder"));
    if (kind === "repoSet") throw new Error(t("errors.workspace.repoSetCannotChangeFolder"));
    if (!(await pathExists(path))) throw new Error(t("errors.workspace.folderMissing", { path }));

    const left = [...earlierFolders, before].filter((folder) => !pathsEqual(folder, path));
    await this.registry.change(workspaceId, { path, earlierFolders: [...new Set(left)] });
    // An engine's working folder is fixed when it is spawned.
    for (const tab of this.tabs.inWorkspace(workspaceId)) tab.stop();
    this.files.moveTo(workspaceId, path);
    await moveFileEdits(before, path);
  }

  /** Never deletes a session file, a branch, a project folder or a checkout that holds changes. */
  async removeWorkspace(workspaceId: string): Promise<WorkspaceRemovalResult> {
    const { registry, tabs } = this;
    const record = registry.require(workspaceId);
    // Where the list can't be stored, nothing ends for it. But a task's checkouts may hold the space that is missing.
    const freesSpace = record.kind === "worktree" || record.kind === "repoSet";
    if (!freesSpace) await registry.save(() => {});
    // Waits for the processes, since a folder can't be removed on Windows while one works in it.
    const endEngines = () => Promise.all(tabs.inWorkspace(workspaceId).map((tab) => tabs.discard(tab)));
    await endEngines();
    this.files.discard(workspaceId);
    const result = await this.releaseCheckouts(record);
    if (keepsFolder(record, result)) registry.keepId(record, await realFolder(record.path));

    const index = registry.all.findIndex(({ id }) => id === workspaceId);
    registry.remove(workspaceId);
    const wasActive = registry.activeId === workspaceId;
    const nextId = registry.all[0]?.id ?? null;
    if (wasActive) registry.activeId = nextId;
    const undo = () => {
      registry.put(record, index);
      if (wasActive && registry.activeId === nextId) registry.activeId = workspaceId;
      this.files.moveTo(workspaceId, record.path);
    };
    // The workspace was still listed during the waits above, so a tab may have been opened in it meanwhile.
    await Promise.all([endEngines(), registry.save(undo)]);
    if (wasActive) {
      this.announceActiveWorkspace();
      tabs.announceActive(null);
    }
    this.removed.emit(workspaceId);
    return result;
  }

  private async releaseCheckouts(record: WorkspaceRecord): Promise<WorkspaceRemovalResult> {
    if (record.linkedTask) return this.linkedTasks.releaseLinkedTask(record.id);
    return record.kind === "worktree" ? releaseWorktree(record) : {};
  }

  private announceActiveWorkspace(): void {
    this.files.rearm();
    this.activeChanged.emit(this.registry.activeId);
  }
}

/** Whether the folder that a removed workspace had to itself is still there, and may be opened again. */
function keepsFolder(record: WorkspaceRecord, result: WorkspaceRemovalResult): boolean {
  if (isHostedWorkspace(record)) return false;
  if (record.linkedTask) return result.preservedWorktreePaths?.includes(record.path) ?? false;
  return !result.worktreeRemoved;
}
