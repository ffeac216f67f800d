import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { createActivityNotifier } from "./activity-notifications";
import {
  type ActivityTarget,
  createWorkspaceActivityTracker,
  type WorkspaceActivityTracker,
} from "./workspace-activity";

const TURN_END_EVENTS = ["agent_end", "session_settled", "agent_settled", "auto_retry_end"] as const;
/** An engine that tries again may say so only after the end of the run that failed. */
const RETRY_FOLLOWS_MS = 500;

export function wireWorkspaceActivity(context: WorkspaceContext): WorkspaceActivityTracker {
  const { handle, broadcast, workspaceManager } = context;
  const notifier = createActivityNotifier(context);
  const tracker = createWorkspaceActivityTracker({
    getActiveWorkspaceId: () => workspaceManager.getActiveWorkspaceId(),
    now: () => Date.now(),
    onChange: (activities) => broadcast("event:workspace-activity", activities),
    onNotify: (notification) => void notifier.notify(notification),
  });

  workspaceManager.tabs.onOruManager((oru) => trackEngine(oru, workspaceManager, tracker));
  workspaceManager.onActiveWorkspaceChanged((workspaceId) => {
    if (workspaceId) tracker.handleWorkspaceSeen(workspaceId);
  });
  workspaceManager.onWorkspaceRemoved(tracker.handleWorkspaceRemoved);

  handle("workspace:activity", () => tracker.getMap());
  handle("workspace:take-pending-activation", () => notifier.takePendingActivation());
  return tracker;
}

function trackEngine(
  oru: OruRpcManager,
  workspaces: WorkspaceManager,
  tracker: WorkspaceActivityTracker,
): void {
  // Asked at every event: an engine gets its session file late, and may lose its workspace.
  function report(signal: (workspaceId: string, target: ActivityTarget) => void): void {
    const tab = workspaces.tabs.ownerOfEngine(oru);
    if (!tab) return;
    const { workspaceId, sessionPath, id: runtimeId } = tab;
    signal(workspaceId, { ...(sessionPath && { sessionPath }), runtimeId });
  }

  const activity = () => workspaces.tabs.ownerOfEngine(oru)?.activity;
  function endTurn(): void {
    if (activity() === "completed") report(tracker.handleAgentEnd);
    const reportFailure = () => activity() === "failed" && report(tracker.handleAgentFailure);
    if (activity() === "failed") setTimeout(reportFailure, RETRY_FOLLOWS_MS);
  }

  oru.onEvent("agent_start", () => report(tracker.handleAgentStart));
  for (const type of TURN_END_EVENTS) oru.onEvent(type, endTurn);
  oru.on("status-change", (status) =>
    report((workspaceId, target) => tracker.handleStatusChange(workspaceId, status, target)),
  );
  oru.on("exit", () => report(tracker.handleProcessExit));
}
