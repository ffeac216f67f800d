import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { createEmitter } from "@shared/util/emitter";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceEngines } from "../workspace-engines";
import type { WorkspaceRegistry } from "../workspace-registry";
import { enforceLiveRuntimeBudget } from "./live-budget";
import { followEngine } from "./runtime-activity";
import { type RuntimeOwner, SessionRuntime } from "./session-runtime";

/** The open session runtimes and the active one of each workspace. A session file belongs to at most one. */
export class RuntimeTable implements RuntimeOwner {
  private readonly byId = new Map<string, SessionRuntime>();
  private readonly activeByWorkspace = new Map<string, SessionRuntime>();
  private readonly snapshots = createEmitter<[SessionRuntimeInfo]>();
  readonly onSnapshot = this.snapshots.on;
  readonly publish = this.snapshots.emit;

  constructor(
    private readonly registry: WorkspaceRegistry,
    private readonly engines: WorkspaceEngines,
  ) {}

  /** In creation order. */
  get all(): SessionRuntime[] {
    return [...this.byId.values()];
  }

  /** The active runtime of the active workspace. */
  get active(): SessionRuntime | null {
    return this.registry.activeId === null ? null : this.activeIn(this.registry.activeId);
  }

  isActive(runtime: SessionRuntime): boolean {
    return runtime === this.active;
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

  create(workspaceId: string, sessionPath: string | null): SessionRuntime {
    if (sessionPath !== null && this.ownerOfFile(sessionPath))
      throw new Error(t("errors.session.alreadyAttached"));
    this.makeRoom();
    const runtime = this.engines.create((engine) => {
      const created = new SessionRuntime(workspaceId, sessionPath, engine, this);
      this.byId.set(created.id, created);
      return created;
    });
    followEngine(runtime);
    runtime.emit();
    return runtime;
  }

  makeRoom(): void {
    enforceLiveRuntimeBudget(this.all, this.active);
  }

  /** Gives a runtime its workspace's active slot without telling anyone. */
  seat(runtime: SessionRuntime): void {
    this.activeByWorkspace.set(runtime.workspaceId, runtime);
  }

  activate(runtime: SessionRuntime): void {
    const previous = this.active;
    this.seat(runtime);
    runtime.touch();
    if (this.isActive(runtime)) this.announceActive(previous);
  }

  announceActive(previous: SessionRuntime | null): void {
    if (previous !== this.active) previous?.emit();
    this.active?.emit();
  }

  /** Stops and forgets a runtime at once, without a snapshot. */
  discard(runtime: SessionRuntime): void {
    runtime.closed = true;
    runtime.activity = null;
    // Still registered while it stops: those who follow its engine look up where it belongs.
    runtime.stopEngine();
    this.byId.delete(runtime.id);
    if (this.activeIn(runtime.workspaceId) === runtime) this.activeByWorkspace.delete(runtime.workspaceId);
  }
}
