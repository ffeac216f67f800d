import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { loadAppSettings } from "@main/settings/settings-store";
import { finalizeStartOptions } from "@main/workspaces/runtimes/oru-start-options";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import type { OruStatus } from "@shared/engine/oru-status";
import { reportsNoAgentRun } from "@shared/engine/prompt-outcome";
import type { OruStartOptions } from "@shared/engine/start-options";
import { isMidTurn, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";

function runtimeOf(workspaces: WorkspaceManager, manager: OruRpcManager) {
  const runtimeId = workspaces.runtimeIdFor(manager);
  return runtimeId ? workspaces.getSessionRuntime(runtimeId) : null;
}

/** A tab's engine comes back on its own session file. */
export async function restartEngine(
  workspaces: WorkspaceManager,
  manager: OruRpcManager,
  options: OruStartOptions,
): Promise<OruStatus> {
  const runtime = runtimeOf(workspaces, manager);
  if (runtime) {
    const { status, pid, error } = await workspaces.restartSessionRuntime(runtime.runtimeId, options);
    return { status, pid, error };
  }
  manager.stop();
  return manager.start(await finalizeStartOptions(options));
}

/** The activity alone can mislead: it stays "needs-approval" after a dialog that no turn raised. */
async function isRunningTurn(runtime: SessionRuntimeInfo, manager: OruRpcManager): Promise<boolean> {
  return isMidTurn(runtime) && !reportsNoAgentRun(await manager.sendCommand({ type: "get_state" }));
}

async function restartIfModeChanged(workspaces: WorkspaceManager, manager: OruRpcManager): Promise<void> {
  const { permissionMode } = await loadAppSettings();
  const runtime = runtimeOf(workspaces, manager);
  if (runtime?.status !== "running" || manager.getPermissionMode() === permissionMode) return;
  if (!(await isRunningTurn(runtime, manager))) await workspaces.restartSessionRuntime(runtime.runtimeId, {});
}

const modeChecks = new WeakMap<OruRpcManager, Promise<void>>();

/**
 * The page restarts only the tab on view when the mode changes; the others catch up here, before their next
 * prompt. Prompts that arrive meanwhile wait for the same restart, and so keep their order.
 */
export function adoptPermissionMode(workspaces: WorkspaceManager, manager: OruRpcManager): Promise<void> {
  const check =
    modeChecks.get(manager) ??
    restartIfModeChanged(workspaces, manager).finally(() => modeChecks.delete(manager));
  modeChecks.set(manager, check);
  return check;
}
