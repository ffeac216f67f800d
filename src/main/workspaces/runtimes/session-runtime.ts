import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { newRecordId } from "@main/util/record-id";
import type { OruStartOptions } from "@shared/engine/start-options";
import {
  isLiveRuntime,
  type SessionActivity,
  type SessionRuntimeInfo,
} from "@shared/workspaces/session-runtime";
import type { ReadGrant } from "./read-grant";

export interface RuntimeOwner {
  isActive(runtime: SessionRuntime): boolean;
  publish(snapshot: SessionRuntimeInfo): void;
}

/** One start of a runtime's engine, from the preparation of its options until its state is known. */
export interface Launch {
  /** What it was asked for; null when the engine already ran, and the options went unused. */
  options: OruStartOptions | null;
  done: Promise<SessionRuntimeInfo>;
  abandon(): void;
}

/** One open conversation tab: an engine object of its own, bound to at most one session file. */
export class SessionRuntime {
  readonly id = newRecordId("rt", 7);
  sessionId: string | null = null;
  activity: SessionActivity | null = null;
  promptRefusal: string | undefined;
  /** The current engine reported an error of the permission extension. */
  permissionsFailed = false;
  /** Orders eviction. */
  lastActiveAt = Date.now();
  /** No session file was ever chosen for it: whatever file it has, this run of the application caused. */
  appCreated: boolean;
  closed = false;

  agentRunStarts = 0;
  /** `agentRunStarts` when a task prompt was sent whose outcome the engine has yet to report. */
  runlessPromptRuns: number | null = null;

  launch: Launch | null = null;
  /** The folder in which its engine is about to take or make a session file that is not reported yet. */
  claimedFolder: string | null = null;
  readGrant: ReadGrant | null = null;

  constructor(
    readonly workspaceId: string,
    public sessionPath: string | null,
    readonly engine: OruRpcManager,
    private readonly owner: RuntimeOwner,
  ) {
    this.appCreated = sessionPath === null;
  }

  get status() {
    return this.engine.getStatus().status;
  }

  get isLive(): boolean {
    return isLiveRuntime(this);
  }

  snapshot(): SessionRuntimeInfo {
    return {
      runtimeId: this.id,
      workspaceId: this.workspaceId,
      sessionPath: this.sessionPath,
      sessionId: this.sessionId,
      ...this.engine.getStatus(),
      activity: this.activity,
      active: this.owner.isActive(this),
      ...(this.promptRefusal !== undefined && { promptRefusal: this.promptRefusal }),
      ...(this.closed && { closed: true }),
    };
  }

  /** Does nothing once closed: a late snapshot would bring the tab back. */
  emit(): void {
    if (!this.closed) this.owner.publish(this.snapshot());
  }

  touch(): void {
    this.lastActiveAt = Date.now();
  }

  setActivity(activity: SessionActivity | null): void {
    if (activity === this.activity) return;
    this.activity = activity;
    this.touch();
    this.emit();
  }

  revokeReadGrant(): void {
    this.readGrant?.revoke();
    this.readGrant = null;
  }

  /** Ends the engine and any start under way; the tab and its session file stay. */
  stop(): void {
    this.activity = null;
    this.emit();
    this.stopEngine();
  }

  stopEngine(): void {
    this.launch?.abandon();
    this.endLaunch();
    this.revokeReadGrant();
    this.engine.stop();
  }

  endLaunch(): void {
    this.launch = null;
    this.claimedFolder = null;
  }
}
