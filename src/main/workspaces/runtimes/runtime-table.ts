import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { appLog } from "@main/log/app-log";
import { inspectSessionContent } from "@main/sessions/session-metadata";
import { pathGroupKey, pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { createEmitter, type Unsubscribe } from "@shared/util/emitter";
import type { SessionRuntimeCloseResult, SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceRegistry } from "../workspace-registry";
import { CommandPath, type Final } from "./command-path";
import { MessageStore } from "./message-store";
import type { OpenTabs } from "./open-tabs";
import type { StartRequest } from "./oru-start-options";
import type { SessionReadHook } from "./session-read-options";
import { SessionRuntime } from "./session-runtime";

const MAX_LIVE_SESSION_RUNTIMES = 6;

const isEmptySession = async (path: string) => (await inspectSessionContent(path)) === "empty";

/** The open tabs and the active one of each workspace. A session file belongs to at most one. */
export class RuntimeTable implements OpenTabs {
  /** Installed by whoever serves workspace content to the agents. */
  sessionReadOptions?: SessionReadHook;
  readonly snapshots = createEmitter<[SessionRuntimeInfo]>();
  readonly messages = new MessageStore();
  readonly begunFiles = new Set<string>();

  private readonly byId = new Map<string, SessionRuntime>();
  private readonly activeByWorkspace = new Map<string, SessionRuntime>();
  /** By session file: a path outlives its tab until the file is let go, and the file's next tab continues it. */
  private readonly outliving = new Map<string, CommandPath>();
  private readonly engineCreated = createEmitter<[OruRpcManager]>();

  constructor(
    readonly registry: WorkspaceRegistry,
    readonly resolveAgentResource: (fileName: string) => string,
  ) {}

  // Finding tabs

  /** In creation order. */
  get all(): SessionRuntime[] {
    return [...this.byId.values()];
  }

  /** The active tab of the active workspace. */
  get active(): SessionRuntime | null {
    return this.registry.activeId === null ? null : this.activeIn(this.registry.activeId);
  }

  /** An agent is at work, whose answer would be cut off. */
  get isAnswering(): boolean {
    return this.all.some((runtime) => runtime.isAnswering);
  }

  activeIn(workspaceId: string): SessionRuntime | null {
    return this.activeByWorkspace.get(workspaceId) ?? null;
  }

  inWorkspace(workspaceId: string): SessionRuntime[] {
    return this.all.filter((runtime) => runtime.workspaceId === workspaceId);
  }

  find(runtimeId: string): SessionRuntime | null {
    return this.byId.get(runtimeId) ?? null;
  }

  require(runtimeId: string): SessionRuntime {
    const runtime = this.find(runtimeId);
    if (!runtime) throw new Error(t("errors.session.runtimeNotFound", { runtimeId }));
    return runtime;
  }

  ownerOfFile(path: string): SessionRuntime | null {
    return this.all.find(({ sessionPath }) => sessionPath !== null && pathsEqual(sessionPath, path)) ?? null;
  }

  /** Asked for every event of every engine, hence no copy of the list. */
  ownerOfEngine(engine: OruRpcManager): SessionRuntime | null {
    for (const runtime of this.byId.values()) if (runtime.engine === engine) return runtime;
    return null;
  }

  getSessionRuntimes(workspaceId?: string): SessionRuntimeInfo[] {
    const listed = workspaceId === undefined ? this.all : this.inWorkspace(workspaceId);
    return listed.map((runtime) => runtime.snapshot());
  }

  getOruManagerForSession(workspaceId: string, sessionId: string): OruRpcManager | null {
    return (
      this.inWorkspace(workspaceId).find((tab) => tab.snapshot().sessionId === sessionId)?.engine ?? null
    );
  }

  /** The listener gets a snapshot of every tab at once, and then one on every change. */
  onSessionRuntime(listener: (runtime: SessionRuntimeInfo) => void): Unsubscribe {
    for (const snapshot of this.getSessionRuntimes()) listener(snapshot);
    return this.snapshots.on(listener);
  }

  /** The listener is called once for the engine object of every tab, present and future. */
  onOruManager(listener: (engine: OruRpcManager) => void): Unsubscribe {
    for (const { engine } of this.all) listener(engine);
    return this.engineCreated.on(listener);
  }

  // Opening

  /** Makes the tab of a session file the workspace's active one, or a new tab for null. It starts nothing. */
  open(workspaceId: string, sessionPath: string | null): SessionRuntime {
    this.registry.require(workspaceId);
    const owner = sessionPath === null ? null : this.ownerOfFile(sessionPath);
    if (owner && owner.workspaceId !== workspaceId)
      throw new Error(t("errors.session.attachedToDifferentWorkspace"));
    const runtime = owner ?? this.createSessionRuntime(workspaceId, sessionPath);

    const previous = this.active;
    this.activeByWorkspace.set(workspaceId, runtime);
    runtime.touch();
    if (runtime === this.active) this.announceActive(previous);
    return runtime;
  }

  /** Starts the workspace's active tab, which is opened when there is none. */
  async startOruForWorkspace(workspaceId: string, request: StartRequest = {}): Promise<SessionRuntime> {
    let runtime = this.activeIn(workspaceId);
    if (!runtime) {
      const sessionPath = request.sessionPath || null;
      if (sessionPath && this.ownerOfFile(sessionPath)) throw new Error(t("errors.session.alreadyAttached"));
      runtime = this.open(workspaceId, sessionPath);
    }
    await runtime.start(request);
    return runtime;
  }

  announceActive(previous: SessionRuntime | null): void {
    if (previous !== this.active) previous?.emit();
    this.active?.emit();
  }

  /** Settles when the tabs that are just taking or making a session in this tab's folder have one. */
  startsInFolderOf({ workspaceId }: SessionRuntime): Promise<unknown> {
    const folderOf = (id: string) => this.registry.require(id).path;
    const unbound = this.all.filter(
      (other) => !other.sessionPath && pathsEqual(folderOf(other.workspaceId), folderOf(workspaceId)),
    );
    return Promise.allSettled(unbound.map(({ commands }) => commands.pending("start")));
  }

  /**
   * Makes room for one more engine by stopping the idle background ones that were used longest ago. With too few
   * of those the budget is exceeded: better that than killing what the user waits on.
   */
  enforceLiveRuntimeBudget(): void {
    const live = this.all.filter((runtime) => runtime.isLive);
    const excess = Math.max(0, live.length + 1 - MAX_LIVE_SESSION_RUNTIMES);
    const evictable = live
      .filter((runtime) => runtime !== this.active && !runtime.isBusy)
      .sort((a, b) => a.lastActiveAt - b.lastActiveAt);
    for (const victim of evictable.slice(0, excess)) {
      appLog.info(
        "workspaces",
        `Stopped idle session runtime ${victim.id} to stay within ${MAX_LIVE_SESSION_RUNTIMES} live Oru processes`,
      );
      victim.stop();
    }
  }

  private createSessionRuntime(workspaceId: string, sessionPath: string | null): SessionRuntime {
    if (sessionPath !== null) this.assertNotBeingDeleted(sessionPath);
    this.enforceLiveRuntimeBudget();
    const runtime = new SessionRuntime(this, workspaceId, sessionPath, this.commandPathOf(sessionPath));
    // Registered first, so that the listeners can already look up whose engine it is.
    this.byId.set(runtime.id, runtime);
    this.engineCreated.emit(runtime.engine);
    runtime.emit();
    return runtime;
  }

  // Closing and deleting

  /** The tab goes at once; the result follows when its engine has ended. No file is deleted here. */
  async closeSessionRuntime(runtimeId: string): Promise<SessionRuntimeCloseResult | null> {
    const runtime = this.find(runtimeId);
    if (!runtime) return null;
    const { ended, ...closed } = this.close(runtime);
    // An ending engine may still append its last messages, so the file is judged only afterwards.
    await ended;
    return { ...closed, empty: closed.sessionPath === null || (await isEmptySession(closed.sessionPath)) };
  }

  /**
   * Closes the tabs that were opened and never used, but for the one that a workspace shows: the user may have begun to
   * write there. It deletes nothing, so it waits for no engine.
   */
  async pruneEmptySessionRuntimes(): Promise<SessionRuntimeCloseResult[]> {
    const isAbandoned = (runtime: SessionRuntime) => {
      const { closed, activity } = runtime.snapshot();
      const isShown = this.activeIn(runtime.workspaceId) === runtime;
      return !closed && !isShown && activity === null && !runtime.isBusy;
    };
    const results: SessionRuntimeCloseResult[] = [];
    for (const runtime of this.all.filter(isAbandoned)) {
      const empty = runtime.sessionPath !== null && (await isEmptySession(runtime.sessionPath));
      if (!empty || !isAbandoned(runtime)) continue;
      const { ended: _, ...closed } = this.close(runtime);
      results.push({ ...closed, empty });
    }
    return results;
  }

  /** Closes the file's tab and runs `remove` once no engine writes to it. Until then the file can't be opened. */
  async deleteSession<Removal>(path: string, remove: () => Promise<Removal>) {
    // A start that resumes the latest session may be taking this very file, and tells only once it is up.
    const resuming = this.all.filter((tab) => !tab.appCreated && tab.sessionPath === null);
    if (resuming.length > 0)
      await Promise.allSettled(resuming.map(({ commands }) => commands.pending("start")));
    const owner = this.ownerOfFile(path);
    const replacementSessionPath = owner && this.close(owner).replacementSessionPath;
    const removal = await this.outlive(this.commandPathOf(path), path, "delete", remove);
    return { ...removal, replacementSessionPath };
  }

  isBeingDeleted(path: string): boolean {
    return this.commandPathOf(path).pending("delete") !== undefined;
  }

  assertNotBeingDeleted(path: string): void {
    if (this.isBeingDeleted(path))
      throw new Error(t("errors.session.pathMustExist", { field: "sessionPath" }));
  }

  /** Stops and forgets a tab at once, without a snapshot. Resolves when its engine has ended. */
  discard(runtime: SessionRuntime): Promise<void> {
    // Still registered while it stops: those who follow its engine look up where it belongs.
    runtime.close();
    this.byId.delete(runtime.id);
    if (this.activeIn(runtime.workspaceId) === runtime) this.activeByWorkspace.delete(runtime.workspaceId);
    return this.outlive(runtime.commands, runtime.sessionPath, "close", () => runtime.engine.stopAndWait());
  }

  /** The newest other tab of the workspace takes over from the active one, one with a session file if there is any. */
  private close(runtime: SessionRuntime) {
    const { id: runtimeId, workspaceId, sessionPath, appCreated } = runtime;
    const heirs =
      runtime === this.active ? this.inWorkspace(workspaceId).filter((tab) => tab !== runtime) : [];
    const replacement = heirs.findLast((tab) => tab.sessionPath !== null) ?? heirs.at(-1);
    const ended = this.discard(runtime);
    if (replacement) this.activeByWorkspace.set(workspaceId, replacement);
    this.snapshots.emit(runtime.snapshot());
    replacement?.emit();
    const replacementSessionPath = replacement?.sessionPath ?? null;
    return { runtimeId, workspaceId, sessionPath, replacementSessionPath, appCreated, deleted: false, ended };
  }

  private commandPathOf(path: string | null): CommandPath {
    return (path !== null && this.outliving.get(pathGroupKey(path))) || new CommandPath();
  }

  /** Adds a last step, and keeps the path under its file for as long as it has such steps. */
  private async outlive<Result>(
    commands: CommandPath,
    path: string | null,
    kind: Final,
    work: () => Promise<Result>,
  ): Promise<Result> {
    const key = path && pathGroupKey(path);
    if (key) this.outliving.set(key, commands);
    try {
      return await commands.finish(kind, work);
    } finally {
      if (key && !commands.pending("close") && !commands.pending("delete")) this.outliving.delete(key);
    }
  }
}
