import { cleanupOruChildTempDir } from "@main/engine/process/oru-child-temp";
import { appLog } from "@main/log/app-log";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { endWatchedProcesses } from "@main/util/reaper";
import type { AppState } from "./app-state";
import { confirmEditorDiscard, confirmEndingWork } from "./window/questions";
import { unfinishedWork } from "./window/unfinished-work";
import { unsavedTextsWritten } from "./window/unsaved-texts";

/** A quit first asks about running agents and unsaved edits, then is held once to stop the workspaces, then releases the rest. */
export function handleQuit(state: AppState): void {
  const { shell, editorGuard } = state;
  let shutdown: "not-started" | "pending" | "complete" = "not-started";

  shell.app.onAllWindowsClosed(() => {
    if (process.platform !== "darwin") shell.app.quit();
  });

  shell.app.onBeforeQuit(async (quit) => {
    // It is asked for anew after each of its waits, when its questions are answered.
    if (state.isQuitting) return;
    // A signal is followed by a kill, which leaves an agent no time to end.
    const endsWork = !quit.bySignal && unfinishedWork(state).length > 0;
    if (!endsWork && !editorGuard.needsPrompt()) {
      state.isQuitting = true;
      return;
    }
    quit.preventDefault();
    if (endsWork && !(await confirmEndingWork(state))) return;
    if (editorGuard.needsPrompt()) {
      // Held for a question that nobody can see, a signal would only be followed by a kill, which loses more.
      const discards = (await confirmEditorDiscard(state)) ?? quit.bySignal;
      if (!discards) return;
    }
    state.isQuitting = true;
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
  context?.copilot.stop();
  context?.stopComms();
  context?.workspaceContent.stop();
  endWatchedProcesses();
  cleanupOruChildTempDir();
}
