import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import type { FileService } from "@main/files/file-service";
import { resourcePath } from "@main/util/installation";
import { pathExists } from "@main/util/path-exists";
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import type { OruStartOptions } from "@shared/engine/start-options";
import type { FileChangeEvent } from "@shared/files/types";
import type { NamedHostedWorkspace } from "@shared/hosted/hosted-workspace";
import type { Unsubscribe } from "@shared/util/emitter";
import type { LinkedTaskOptions } from "@shared/workspaces/linked-task";
import type { RepoSet } from "@shared/workspaces/repo-set";
import type { SessionActivity, SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord, WorkspaceTabOptions } from "@shared/workspaces/workspace";
import { registerHostedWorkspace, syncHostedWorkspaceName } from "./hosted-workspaces";
import {
  addRepoToLinkedTask,
  createLinkedTaskWorkspace,
  focusedRepo,
  focusLinkedRepo,
  getLinkedTaskStatus,
} from "./linked/linked-task-tabs";
import type { SessionReadOptions, WithdrawHint } from "./runtimes/read-grant";
import { RuntimeLauncher } from "./runtimes/runtime-launcher";
import { closeSession, openSession, pruneEmptySessions, workspaceRuntime } from "./runtimes/runtime-tabs";
import { sendTaskPrompt } from "./runtimes/task-prompt";
import {
  changeWorkspacePath,
  createWorkspace,
  loadWorkspaces,
  renameWorkspace,
  setActiveWorkspace,
} from "./workspace-list";
import { removeWorkspace } from "./workspace-removal";
import { createWorkspaceState, type WorkspaceState } from "./workspace-state";
import { createWorktreeWorkspace } from "./worktrees/worktree-tabs";

/**
 * The host's one owner of workspaces, session runtimes, their engines and their file services.
 * This class is only the door: the work is done by the modules beside it, on one shared state.
 */
export class WorkspaceManager {
  /** Installed by whoever serves workspace content to the agents. */
  sessionReadOptions?: SessionReadOptions;

  private readonly state: WorkspaceState;
  private readonly launcher: RuntimeLauncher;

  constructor(resolveAgentResource: (fileName: string) => string = resourcePath) {
    this.state = createWorkspaceState(resolveAgentResource);
    this.launcher = new RuntimeLauncher(
      this.state,
      async (...start) => this.sessionReadOptions?.(...start) ?? null,
    );
  }

  initialize(): Promise<void> {
    return loadWorkspaces(this.state);
  }

  /** At quit: tells every engine and watcher to stop, and waits for none. */
  stopAll(): void {
    const { engines, runtimes, files } = this.state;
    engines.stopAll();
    for (const runtime of runtimes.all) runtimes.discard(runtime);
    files.stopAll();
  }

  // Workspaces

  /** Most recently active first. */
  getWorkspaces(): WorkspaceRecord[] {
    return this.state.registry.all.toSorted((a, b) => b.lastActiveAt - a.lastActiveAt);
  }

  getWorkspace(workspaceId: string): WorkspaceRecord | null {
    return this.state.registry.find(workspaceId);
  }

  getActiveWorkspace(): WorkspaceRecord | null {
    return this.state.registry.find(this.getActiveWorkspaceId());
  }

  getActiveWorkspaceId(): string | null {
    return this.state.registry.activeId;
  }

  async activeWorkspacePathExists(): Promise<boolean> {
    const active = this.getActiveWorkspace();
    return active !== null && pathExists(active.path);
  }

  /** A folder that is already listed is made active instead. */
  createWorkspace(name: string, path: string) {
    return createWorkspace(this.state, name, path);
  }

  createWorktreeWorkspace(options: WorkspaceTabOptions = {}) {
    return createWorktreeWorkspace(this.state, options);
  }

  setActiveWorkspace(workspaceId: string) {
    return setActiveWorkspace(this.state, workspaceId);
  }

  renameWorkspace(workspaceId: string, name: string) {
    return renameWorkspace(this.state, workspaceId, name);
  }

  changeWorkspacePath(workspaceId: string, newPath: string) {
    return changeWorkspacePath(this.state, workspaceId, newPath);
  }

  removeWorkspace(workspaceId: string) {
    return removeWorkspace(this.state, workspaceId);
  }

  registerHostedWorkspace(id: string, connection: NamedHostedWorkspace) {
    return registerHostedWorkspace(this.state, id, connection);
  }

  syncHostedWorkspaceName(id: string, connection: NamedHostedWorkspace) {
    return syncHostedWorkspaceName(this.state, id, connection);
  }

  onActiveWorkspaceChanged(listener: (workspaceId: string | null) => void): Unsubscribe {
    return this.state.activeChanged.on(listener);
  }

  onWorkspaceRemoved(listener: (workspaceId: string) => void): Unsubscribe {
    return this.state.removed.on(listener);
  }

  // Linked tasks

  createLinkedTaskWorkspace(set: RepoSet, options: Omit<LinkedTaskOptions, "setId">) {
    return createLinkedTaskWorkspace(this.state, set, options);
  }

  addRepoToLinkedTask(workspaceId: string, path: string) {
    return addRepoToLinkedTask(this.state, workspaceId, path);
  }

  focusLinkedRepo(workspaceId: string, name: string): void {
    focusLinkedRepo(this.state, workspaceId, name);
  }

  getLinkedTaskStatus(workspaceId: string) {
    return getLinkedTaskStatus(this.state, workspaceId);
  }

  // Files

  getFileService(workspaceId: string): FileService | null {
    return this.state.files.of(workspaceId);
  }

  getActiveFileService(): FileService | null {
    return this.state.files.of(this.getActiveWorkspaceId());
  }

  /** The folder the file, diff and git panels show: of a linked task, its focused repository. */
  getPanelRoot(workspaceId: string): string | null {
    const workspace = this.getWorkspace(workspaceId);
    return workspace && (focusedRepo(this.state, workspace)?.workPath ?? workspace.path);
  }

  getActivePanelRoot(): string | null {
    const active = this.getActiveWorkspace();
    return active && this.getPanelRoot(active.id);
  }

  setFileWatchDemand(demanded: boolean): void {
    this.state.files.setDemand(demanded);
  }

  getWatchedWorkspaceId(): string | null {
    return this.state.files.watchedWorkspaceId;
  }

  onFileChange(listener: (change: FileChangeEvent) => void): Unsubscribe {
    return this.state.files.changes.on(listener);
  }

  // Engines

  /** The engine object of the workspace's active runtime, else the workspace's own. */
  getOruManager(workspaceId: string): OruRpcManager | null {
    return this.state.runtimes.activeIn(workspaceId)?.engine ?? this.state.engines.of(workspaceId);
  }

  getActiveOruManager(): OruRpcManager | null {
    const workspaceId = this.getActiveWorkspaceId();
    return workspaceId === null ? null : this.getOruManager(workspaceId);
  }

  getOruManagerForSession(workspaceId: string, sessionId: string): OruRpcManager | null {
    const runtimes = this.state.runtimes.inWorkspace(workspaceId);
    return runtimes.find((runtime) => runtime.sessionId === sessionId)?.engine ?? null;
  }

  /** For a workspace's own engine object, the workspace's id. */
  runtimeIdFor(engine: OruRpcManager): string | null {
    return this.state.runtimes.ownerOfEngine(engine)?.id ?? this.state.engines.workspaceIdOf(engine);
  }

  workspaceIdFor(engine: OruRpcManager): string | null {
    return this.state.runtimes.ownerOfEngine(engine)?.workspaceId ?? this.state.engines.workspaceIdOf(engine);
  }

  sessionPathFor(engine: OruRpcManager): string | null {
    return this.state.runtimes.ownerOfEngine(engine)?.sessionPath ?? null;
  }

  /** The listener is called once for every engine object, present and future. */
  onOruManager(listener: (engine: OruRpcManager) => void): Unsubscribe {
    const { engines, runtimes } = this.state;
    for (const engine of [...engines.all, ...runtimes.all.map((runtime) => runtime.engine)]) listener(engine);
    return engines.onCreated(listener);
  }

  /** Starts the workspace's active runtime, which is made when there is none. */
  async startOruForWorkspace(workspaceId: string, options: OruStartOptions = {}): Promise<void> {
    await this.launcher.start(
      workspaceRuntime(this.state, workspaceId, options.sessionPath || null),
      options,
    );
  }

  stopOruForWorkspace(workspaceId: string): void {
    (this.state.runtimes.activeIn(workspaceId) ?? this.state.engines.of(workspaceId))?.stop();
  }

  /** Records what the user was looking at, just before `message` goes to `engine`. */
  prepareConversationPrompt(
    engine: OruRpcManager,
    message: string,
    surface?: ConversationSurface,
  ): WithdrawHint {
    const runtime = this.state.runtimes.ownerOfEngine(engine);
    if (surface && runtime?.workspaceId !== surface.workspaceId) {
      throw new Error("Conversation workspace changed; send again in the intended workspace");
    }
    return runtime?.readGrant?.preparePrompt(message, surface) ?? (() => {});
  }

  // Session runtimes

  /** In creation order. */
  getSessionRuntimes(workspaceId?: string): SessionRuntimeInfo[] {
    const { runtimes } = this.state;
    const listed = workspaceId === undefined ? runtimes.all : runtimes.inWorkspace(workspaceId);
    return listed.map((runtime) => runtime.snapshot());
  }

  getSessionRuntime(runtimeId: string): SessionRuntimeInfo | null {
    return this.state.runtimes.find(runtimeId)?.snapshot() ?? null;
  }

  getActiveSessionRuntime(): SessionRuntimeInfo | null {
    return this.state.runtimes.active?.snapshot() ?? null;
  }

  getWorkspaceSessionRuntime(workspaceId: string): SessionRuntimeInfo | null {
    return this.state.runtimes.activeIn(workspaceId)?.snapshot() ?? null;
  }

  getSessionRuntimeForPath(sessionPath: string): SessionRuntimeInfo | null {
    return this.state.runtimes.ownerOfFile(sessionPath)?.snapshot() ?? null;
  }

  /** The listener gets a snapshot of every runtime at once, and then one on every change. */
  onSessionRuntime(listener: (runtime: SessionRuntimeInfo) => void): Unsubscribe {
    for (const snapshot of this.getSessionRuntimes()) listener(snapshot);
    return this.state.runtimes.onSnapshot(listener);
  }

  activateSession(workspaceId: string, sessionPath: string) {
    return openSession(this.state, workspaceId, sessionPath);
  }

  createNewSessionRuntime(workspaceId: string) {
    return openSession(this.state, workspaceId, null);
  }

  /** Pass the options without the permission layer: it is applied here, once the engine is settled. */
  async startSessionRuntime(runtimeId: string, options: OruStartOptions = {}): Promise<SessionRuntimeInfo> {
    return this.launcher.start(this.state.runtimes.require(runtimeId), options);
  }

  async restartSessionRuntime(runtimeId: string, options: OruStartOptions = {}): Promise<SessionRuntimeInfo> {
    return this.launcher.restart(this.state.runtimes.require(runtimeId), options);
  }

  /** Restarts every tab of the workspace that has an engine or is about to get one. */
  restartLiveSessionRuntimes(workspaceId: string, options: OruStartOptions): Promise<SessionRuntimeInfo[]> {
    return this.launcher.restartAll(this.state.runtimes.inWorkspace(workspaceId), options);
  }

  /** Asks the engine which session it works on, as after a fork. */
  async refreshSessionRuntime(runtimeId: string): Promise<SessionRuntimeInfo | null> {
    const runtime = this.state.runtimes.find(runtimeId);
    return runtime && this.launcher.refresh(runtime);
  }

  stopSessionRuntime(runtimeId: string): void {
    this.state.runtimes.find(runtimeId)?.stop();
  }

  /** Resolves when the engine has ended, so that its session file is final. */
  async closeSessionRuntime(runtimeId: string) {
    const runtime = this.state.runtimes.find(runtimeId);
    return runtime && closeSession(this.state.runtimes, runtime);
  }

  pruneEmptySessionRuntimes() {
    return pruneEmptySessions(this.state.runtimes);
  }

  async promptSessionRuntime(runtimeId: string, message: string): Promise<void> {
    await sendTaskPrompt(this.state.runtimes.require(runtimeId), message);
  }

  setSessionRuntimeActivity(runtimeId: string, activity: SessionActivity | null): void {
    this.state.runtimes.find(runtimeId)?.setActivity(activity);
  }
}
