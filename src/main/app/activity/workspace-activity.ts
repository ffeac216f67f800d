import type {
  ActivationIntent,
  WorkspaceActivity,
  WorkspaceActivityMap,
  WorkspaceActivityState,
} from "@shared/workspaces/workspace-activity";

type Outcome = "completed" | "failed";

export interface ActivityNotification extends ActivationIntent {
  kind: Outcome | "needs-approval";
}

/** The conversation an engine's signal is about, where known. */
export type ActivityTarget = Omit<ActivationIntent, "workspaceId">;

interface RuntimeSignals {
  workspaceId: string;
  /** "stopped": its process was stopped mid-turn, which is a failure only if an exit follows. */
  turn: "idle" | "active" | "stopped";
  outcome: { state: Outcome; at: number } | null;
}

interface TrackerDeps {
  getActiveWorkspaceId(): string | null;
  now(): number;
  onChange(map: WorkspaceActivityMap): void;
  onNotify(notification: ActivityNotification): void;
}

export type WorkspaceActivityTracker = ReturnType<typeof createWorkspaceActivityTracker>;

/** Turns the signals of all engines into one state per workspace. */
export function createWorkspaceActivityTracker({
  getActiveWorkspaceId,
  now,
  onChange,
  onNotify,
}: TrackerDeps) {
  const runtimes = new Map<string, RuntimeSignals>();
  const activities = new Map<string, WorkspaceActivity>();
  let pendingCounts: Record<string, number> = {};

  const getMap = (): WorkspaceActivityMap => structuredClone(Object.fromEntries(activities));
  const runtimesOf = (workspaceId: string) =>
    [...runtimes.values()].filter((signals) => signals.workspaceId === workspaceId);

  function signalsFor(workspaceId: string, target: ActivityTarget = {}): RuntimeSignals {
    const runtimeKey = target.runtimeId ?? target.sessionPath ?? workspaceId;
    let signals = runtimes.get(runtimeKey);
    if (!signals) {
      // What was heard before the runtime had a name carries over to it.
      signals = runtimes.get(workspaceId) ?? { workspaceId, turn: "idle", outcome: null };
      runtimes.delete(workspaceId);
      runtimes.set(runtimeKey, signals);
    }
    return signals;
  }

  function deriveState(workspaceId: string): WorkspaceActivityState | undefined {
    if ((pendingCounts[workspaceId] ?? 0) > 0) return "needs-approval";
    const own = runtimesOf(workspaceId);
    if (own.some(({ turn }) => turn === "active")) return "working";
    return own.flatMap(({ outcome }) => outcome ?? []).sort((a, b) => b.at - a.at)[0]?.state;
  }

  function recompute(): void {
    const signalled = [...runtimes.values()].map(({ workspaceId }) => workspaceId);
    let changed = false;
    for (const workspaceId of new Set([...signalled, ...Object.keys(pendingCounts), ...activities.keys()])) {
      const state = deriveState(workspaceId);
      if (state === activities.get(workspaceId)?.state) continue;
      changed = true;
      if (state) activities.set(workspaceId, { state, since: now() });
      else activities.delete(workspaceId);
    }
    if (changed) onChange(getMap());
  }

  /** The workspace the user is looking at keeps no outcome. */
  function endTurn(signals: RuntimeSignals, state: Outcome): void {
    signals.turn = "idle";
    signals.outcome = signals.workspaceId === getActiveWorkspaceId() ? null : { state, at: now() };
    recompute();
  }

  function restart(signals: RuntimeSignals, turn: RuntimeSignals["turn"]): void {
    signals.turn = turn;
    signals.outcome = null;
    recompute();
  }

  function fail(signals: RuntimeSignals, target?: ActivityTarget): void {
    endTurn(signals, "failed");
    onNotify({ workspaceId: signals.workspaceId, kind: "failed", ...target });
  }

  return {
    getMap,

    handleAgentStart(workspaceId: string, target?: ActivityTarget): void {
      restart(signalsFor(workspaceId, target), "active");
    },

    handleAgentEnd(workspaceId: string, target?: ActivityTarget): void {
      const signals = signalsFor(workspaceId, target);
      // Engines report the end of one turn more than once.
      const wasActive = signals.turn === "active";
      endTurn(signals, "completed");
      if (wasActive) onNotify({ workspaceId, kind: "completed", ...target });
    },

    /** The turn has ended with an error, and the engine doesn't try again. */
    handleAgentFailure(workspaceId: string, target?: ActivityTarget): void {
      const signals = signalsFor(workspaceId, target);
      if (signals.turn === "active") fail(signals, target);
    },

    handleStatusChange(workspaceId: string, status: string, target?: ActivityTarget): void {
      const signals = signalsFor(workspaceId, target);
      if (status === "error") fail(signals, target);
      if (status === "running") restart(signals, "idle");
      if (status === "stopped") {
        signals.turn = signals.turn === "active" ? "stopped" : "idle";
        recompute();
      }
    },

    handleProcessExit(workspaceId: string, target?: ActivityTarget): void {
      const signals = signalsFor(workspaceId, target);
      if (signals.turn !== "idle") fail(signals, target);
    },

    handlePendingCounts(counts: Record<string, number>): void {
      const before = pendingCounts;
      pendingCounts = { ...counts };
      recompute();
      for (const [workspaceId, count] of Object.entries(counts)) {
        if (count > 0 && !before[workspaceId]) onNotify({ workspaceId, kind: "needs-approval" });
      }
    },

    handleWorkspaceSeen(workspaceId: string): void {
      for (const signals of runtimesOf(workspaceId)) signals.outcome = null;
      recompute();
    },

    handleWorkspaceRemoved(workspaceId: string): void {
      for (const [key, signals] of runtimes) if (signals.workspaceId === workspaceId) runtimes.delete(key);
      delete pendingCounts[workspaceId];
      recompute();
    },
  };
}
