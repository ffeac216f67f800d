import { existsSync } from "node:fs";
import { getOruCli } from "@main/engine/lookup/oru-cli";
import { findLatestProjectSession } from "@main/sessions/latest-project-session";
import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { loadAppSettings } from "@main/settings/settings-store";
import { requireActiveWorkspace } from "@main/workspaces/active-engine";
import type { SessionRuntime } from "@main/workspaces/runtimes/session-runtime";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";

/** Opening conversation tabs. No reply waits for an engine; a failed start shows in the tab's status. */
export function registerRuntimeHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  const { tabs } = workspaceManager;

  /** Without a session file this begins a new session, whatever the user's resume preference. */
  const startRuntime = (tab: SessionRuntime, sessionPath?: string) =>
    tab.start({ sessionPath, withDefaults: true }).catch(() => {});

  /**
   * A live engine holds its conversation even when the file isn't on disk.
   * Answers at once, so that switches take effect in the order they were asked for.
   */
  function canOpen(sessionPath: string) {
    if (!isWithinSessionRoots(sessionPath)) return false;
    return tabs.ownerOfFile(sessionPath)?.isLive || existsSync(sessionPath);
  }

  handle("session:new", async () => {
    const tab = await workspaceManager.activateSession(requireActiveWorkspace(workspaceManager).id, null);
    void startRuntime(tab);
    return tab.snapshot();
  });

  handle("session:launch-task", async ({ workspaceId, prompt }) => {
    if (!workspaceManager.getWorkspace(workspaceId)) throw new Error(t("errors.workspace.notFoundPlain"));
    const tab = await workspaceManager.activateSession(workspaceId, null);
    tab.setActivity("working");
    void startRuntime(tab);
    // It waits on the tab's path for the start, and fails when that leaves no engine.
    tab.promptTask(prompt).catch(() => tab.setActivity("failed"));
    return tab.snapshot();
  });

  handle("session:switch", (sessionPath, cwd) => {
    if (!canOpen(sessionPath)) throw new Error(t("errors.session.pathMustExist", { field: "sessionPath" }));
    const workspace = requireActiveWorkspace(workspaceManager);
    if (cwd && !pathsEqual(cwd, workspace.path)) throw new Error(t("errors.session.projectMismatch"));
    const tab = tabs.open(workspace.id, sessionPath);
    if (!tab.isLive) void startRuntime(tab, sessionPath);
    return tab.snapshot();
  });

  handle("session:list-runtimes", async () => {
    await tabs.pruneEmptySessionRuntimes();
    return tabs.getSessionRuntimes();
  });

  handle("session:resume-target", async (cwd) => {
    // Where two share a folder, the active one is meant, also if the host made it active when another was removed.
    const known = [workspaceManager.getActiveWorkspace(), ...workspaceManager.getWorkspaces()];
    const workspace = known.find((candidate) => candidate && pathsEqual(candidate.path, cwd));
    if (!workspace) return null;
    const tab = tabs.activeIn(workspace.id);
    if (tab) return tab.sessionPath;
    if (!(await loadAppSettings(workspaceManager)).resumeLastSession) return null;
    const { kind } = await getOruCli();
    // A linked task in place shares its folder with the project's own workspace, but no session.
    const isFree = (path: string) => (tabs.ownerOfFile(path)?.workspaceId ?? workspace.id) === workspace.id;
    const folders = [workspace.path, ...workspaceManager.registry.earlierFoldersOf(workspace)];
    return findLatestProjectSession(kind, folders, isFree);
  });
}
