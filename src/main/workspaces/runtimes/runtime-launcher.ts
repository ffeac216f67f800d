import { appLog } from "@main/log/app-log";
import type { SessionState } from "@shared/engine/rpc";
import type { OruStartOptions } from "@shared/engine/start-options";
import { QUON_SUBAGENT_SUBSCRIPTION_LEVEL } from "@shared/subagents/subagent-task";
import { stringOf } from "@shared/util/loose";
import { isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceState } from "../workspace-state";
import type { SessionReadOptions } from "./read-grant";
import { resumesLatestSession } from "./resume-conflict";
import { runtimeStartOptions } from "./runtime-options";
import type { SessionRuntime } from "./session-runtime";

/** Brings up the engines of runtimes, and learns from each which session it works on. */
export class RuntimeLauncher {
  constructor(
    private readonly state: WorkspaceState,
    private readonly obtainReadGrant: SessionReadOptions,
  ) {}

  /** Joins a start that is under way, whose options then hold. */
  start(runtime: SessionRuntime, options: OruStartOptions): Promise<SessionRuntimeInfo> {
    if (options.sessionPath || options.forkSessionPath) runtime.appCreated = false;
    runtime.touch();
    if (runtime.launch) return runtime.launch.done;

    const controller = new AbortController();
    const done = this.launch(runtime, options, controller.signal).finally(() => {
      if (!controller.signal.aborted) runtime.endLaunch();
    });
    runtime.launch = { options: runtime.isLive ? null : options, done, abandon: () => controller.abort() };
    return done;
  }

  restart(runtime: SessionRuntime, options: OruStartOptions): Promise<SessionRuntimeInfo> {
    // A running turn ends with its engine; no event would ever clear its activity.
    if (isMidTurn(runtime)) runtime.stop();
    else runtime.stopEngine();
    return this.start(runtime, options);
  }

  /** A start under way begins again as it was asked for, so that a fork stays a fork and a new session new. */
  restartAll(runtimes: SessionRuntime[], options: OruStartOptions): Promise<SessionRuntimeInfo[]> {
    const affected = runtimes.filter((runtime) => runtime.isLive || runtime.launch);
    return Promise.all(affected.map((runtime) => this.restart(runtime, runtime.launch?.options ?? options)));
  }

  async refresh(runtime: SessionRuntime): Promise<SessionRuntimeInfo> {
    const { data } = await runtime.engine.sendCommand({ type: "get_state" });
    if (!runtime.closed) this.applyState(runtime, data);
    return runtime.snapshot();
  }

  private async launch(runtime: SessionRuntime, requested: OruStartOptions, abandoned: AbortSignal) {
    const { engine } = runtime;
    if (!runtime.isLive) {
      const options = await this.prepare(runtime, requested, abandoned);
      if (!options || abandoned.aborted) return runtime.snapshot();
      this.state.runtimes.makeRoom();
      await engine.start(options);
    }
    if (!abandoned.aborted && engine.getEngineKind() === "quon") {
      // Without the subscription the conversation works all the same, only subagents show no progress.
      await engine
        .sendCommand({ type: "set_subagent_subscription", level: QUON_SUBAGENT_SUBSCRIPTION_LEVEL })
        .catch(() => {});
    }
    const reply = abandoned.aborted
      ? null
      : await engine.sendCommand({ type: "get_state" }).catch(() => null);
    if (!abandoned.aborted) this.applyState(runtime, reply?.data);
    return runtime.snapshot();
  }

  /** Null when the start was abandoned during one of the waits. */
  private async prepare(runtime: SessionRuntime, requested: OruStartOptions, abandoned: AbortSignal) {
    const options = await runtimeStartOptions(this.state, runtime, requested);
    if (abandoned.aborted) return null;
    if (resumesLatestSession(options)) runtime.appCreated = false;

    const grant = await this.obtainReadGrant(runtime.workspaceId, options);
    if (abandoned.aborted) {
      grant?.revoke();
      return null;
    }
    runtime.readGrant = grant;
    return grant?.options ?? options;
  }

  private applyState(runtime: SessionRuntime, state: Partial<SessionState> | undefined): void {
    const sessionPath = stringOf(state?.sessionFile) ?? runtime.sessionPath;
    const owner = sessionPath === null ? null : this.state.runtimes.ownerOfFile(sessionPath);
    if (owner && owner !== runtime) {
      appLog.warn(
        "workspaces",
        `Session ${sessionPath} already belongs to runtime ${owner.id}; stopped runtime ${runtime.id} instead of taking the session over`,
      );
      runtime.stop();
      runtime.setActivity("failed");
      return;
    }
    runtime.sessionPath = sessionPath;
    runtime.sessionId = stringOf(state?.sessionId) ?? runtime.sessionId;
    runtime.emit();
  }
}
