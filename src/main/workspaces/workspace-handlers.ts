/*
 * Connects the `workspace:` channels to the workspace manager and its tabs. Most handlers pass
 * straight through; those for changing a folder, starting or stopping an engine and creating a tab
 * add steps whose order matters. A new tab is returned to the page before its engine has started.
 */
import { appLog } from "@main/log/app-log";
import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { pathExists } from "@main/util/path-exists";
import { STOPPED_STATUS } from "@shared/engine/oru-status";
import { t } from "@shared/i18n/translate";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import type { WorkspaceContext } from "./workspace-context";
import type { WorkspaceManager } from "./workspace-manager";
import { createWorktreeWorkspace } from "./worktrees/worktree-tabs";

/** Returns at once; the page follows the start through the runtime's snapshots. */
export function startNewTabInBackground(
  workspaceManager: WorkspaceManager,
  workspace: WorkspaceRecord,
  forkSessionPath?: string,
): void {
  // Nobody awaits this promise, so a failed start is caught and logged here instead of becoming an
  // unhandled rejection.
  workspaceManager.tabs
    .startOruForWorkspace(workspace.id, { forkSessionPath, withDefaults: true, withResumePreference: true })
    .catch((error) => appLog.warn("workspaces", "Background tab Oru start failed", error));
}

async function assertForkSource(path: string): Promise<void> {
  // The disk is asked only about paths within the session roots; both failures give the same
  // error.
  if (isWithinSessionRoots(path) && (await pathExists(path))) return;
  throw new Error(t("errors.session.pathMustExist", { field: "forkSessionPath" }));
}

export function registerWorkspaceHandlers({
  handle,
  broadcast,
  workspaceManager,
  terminalService,
}: WorkspaceContext & { terminalService: { stop(workspaceId: string): void } }): void {
  handle("workspace:list", () => workspaceManager.getWorkspaces());
  handle("workspace:create", (name, path) => workspaceManager.createWorkspace(name, path));
  handle("workspace:remove", (workspaceId) => workspaceManager.removeWorkspace(workspaceId));
  handle("workspace:rename", (workspaceId, name) => workspaceManager.renameWorkspace(workspaceId, name));
  handle("workspace:path-exists", () => workspaceManager.activeWorkspacePathExists());
  handle("workspace:set-active", (workspaceId) => workspaceManager.setActiveWorkspace(workspaceId));
  handle("workspace:get-active", () => workspaceManager.getActiveWorkspace());

  handle("workspace:change-path", async (workspaceId, newPath) => {
    // A refused change throws here, so the terminal keeps running and nothing is broadcast.
    await workspaceManager.changeWorkspacePath(workspaceId, newPath);
    terminalService.stop(workspaceId);
    // The new folder has pages of its own.
    broadcast("content:changed", workspaceId);
  });

  handle("workspace:start-oru", async (workspaceId, options) => {
    // Spread first, so the resume preference applies even if `options` says otherwise.
    const request = { ...options, withResumePreference: true };
    return (await workspaceManager.tabs.startOruForWorkspace(workspaceId, request)).engine.getStatus();
  });

  handle("workspace:stop-oru", (workspaceId) => {
    // Stops the active tab alone. Without one the answer is still the stopped status.
    workspaceManager.tabs.activeIn(workspaceId)?.stop();
    return STOPPED_STATUS;
  });

  handle("workspace:create-tab", async (options) => {
    // Checked before the workspace is made, so that a bad path leaves no tab behind.
    if (options.forkSessionPath) await assertForkSource(options.forkSessionPath);
    const tab = await createWorktreeWorkspace(workspaceManager, options);
    // An omitted `startOru` counts as yes; only an explicit false skips the start.
    if (options.startOru !== false) startNewTabInBackground(workspaceManager, tab, options.forkSessionPath);
    return tab;
  });
}
