import { cleanupOruChildTempDir } from "@main/engine/process/oru-child-temp";
import { appLog } from "@main/log/app-log";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { endWatchedProcesses } from "@main/util/reaper";
import type { AppState } from "./app-state";
import { confirmEditorDiscard } from "./window/confirm-discard";
import { unsavedTextsWritten } from "./window/unsaved-texts";

/** A quit first passes the editor guard, then is held once to stop the workspaces, then releases the rest. */
export function handleQuit(state: AppState): void {
  const { shell, editorGuard } = state;
  let shutdown: "not-started" | "pending" | "complete" = "not-started";

  shell.app.onAllWindowsClosed(() => {
    if (process.platform !== "darwin") shell.app.quit();
  });

  shell.app.onBeforeQuit(async (quit) => {
    if (!editorGuard.needsPrompt()) {
      state.isQuitting = true;
      return;
    }
    quit.preventDefault();
    // Held for a question that nobody can see, a signal would only be followed by a kill, which loses more.
    const discards = (await confirmEditorDiscard(state)) ?? quit.bySignal;
    if (!discards) return;
    editorGuard.confirmDiscard();
    shell.app.quit();
  });

  shell.app.onWillQuit(async (quit) => {
    if (shutdown === "complete") return releaseServices(state);
    quit.preventDefault();
    if (shutdown === "pending") return;
    shutdown = "pending";
    await stopWorkspaces(state);
    shutdown = "complete";
    setImmediate(() => shell.app.quit());
  });
}

export async function stopWorkspaces({ workspaceManager }: AppState): Promise<void> {
  try {
    await Promise.all([workspaceManager.stopAll(), unsavedTextsWritten()]);
  } catch (error) {
    appLog.warn("app", "Failed to stop workspaces on quit", error);
  }
}

/** Synchronous, since the process ends right after it. What must reach the disk comes before what only stops. */
export function releaseServices({ shell, context }: AppState): void {
  context?.tray.destroyTray();
  shell.shortcuts.unregisterAll();
  activityStatsStore.flushSync();
  appLog.flushSync();
  context?.terminalService.stopAll();
  context?.stopCopilot();
  context?.stopComms();
  context?.workspaceContent.stop();
  endWatchedProcesses();
  cleanupOruChildTempDir();
}
