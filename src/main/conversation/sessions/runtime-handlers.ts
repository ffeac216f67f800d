import { existsSync } from "node:fs";
import { getOruCli } from "@main/engine/lookup/oru-cli";
import { engineProjectSessionDirs, findLatestProjectSession } from "@main/sessions/latest-project-session";
import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { loadAppSettings } from "@main/settings/settings-store";
import { applyStartDefaults } from "@main/workspaces/runtimes/oru-start-options";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { isLiveRuntime } from "@shared/workspaces/session-runtime";

/** Opening conversation tabs. No reply waits for an engine; a failed start shows in the tab's status. */
export function registerRuntimeHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  function activeWorkspace() {
    const workspace = workspaceManager.getActiveWorkspace();
    if (!workspace) throw new Error(t("errors.workspace.noneActive"));
    return workspace;
  }

  /** Without a session file this begins a new session, whatever the user's resume preference. */
  async function startRuntime(runtimeId: string, sessionPath?: string) {
    const settings = await loadAppSettings(workspaceManager);
    await workspaceManager.startSessionRuntime(runtimeId, applyStartDefaults({ sessionPath }, settings));
  }

  /**
   * A live engine holds its conversation even when the file isn't on disk.
   * Answers at once, so that switches take effect in the order they were asked for.
   */
  function canOpen(sessionPath: string) {
    if (!isWithinSessionRoots(sessionPath)) return false;
    const owner = workspaceManager.getSessionRuntimeForPath(sessionPath);
    return (owner !== null && isLiveRuntime(owner)) || existsSync(sessionPath);
  }

  handle("session:new", async () => {
    const runtime = await workspaceManager.createNewSessionRuntime(activeWorkspace().id);
    startRuntime(runtime.runtimeId).catch(() => {});
    return runtime;
  });

  handle("session:launch-task", async ({ workspaceId, prompt }) => {
    if (!workspaceManager.getWorkspace(workspaceId)) throw new Error(t("errors.workspace.notFoundPlain"));
    const runtime = await workspaceManager.createNewSessionRuntime(workspaceId);
    const { runtimeId } = runtime;
    workspaceManager.setSessionRuntimeActivity(runtimeId, "working");
    startRuntime(runtimeId)
      .then(() => workspaceManager.promptSessionRuntime(runtimeId, prompt))
      .catch(() => workspaceManager.setSessionRuntimeActivity(runtimeId, "failed"));
    return workspaceManager.getSessionRuntime(runtimeId) ?? runtime;
  });

  handle("session:switch", async (sessionPath, cwd) => {
    if (!canOpen(sessionPath)) throw new Error(t("errors.session.pathMustExist", { field: "sessionPath" }));
    const workspace = activeWorkspace();
    if (cwd && !pathsEqual(cwd, workspace.path)) throw new Error(t("errors.session.projectMismatch"));
    const runtime = await workspaceManager.activateSession(workspace.id, sessionPath);
    if (!isLiveRuntime(runtime)) startRuntime(runtime.runtimeId, sessionPath).catch(() => {});
    return runtime;
  });

  handle("session:list-runtimes", async () => {
    await workspaceManager.pruneEmptySessionRuntimes();
    return workspaceManager.getSessionRuntimes();
  });

  handle("session:resume-target", async (cwd) => {
    const workspace = workspaceManager.getWorkspaces().find(({ path }) => pathsEqual(path, cwd));
    if (!workspace) return null;
    const runtime = workspaceManager.getWorkspaceSessionRuntime(workspace.id);
    if (runtime) return runtime.sessionPath;
    if (!(await loadAppSettings(workspaceManager)).resumeLastSession) return null;
    const { kind } = await getOruCli();
    return findLatestProjectSession(await engineProjectSessionDirs(kind, workspace.path));
  });
}
