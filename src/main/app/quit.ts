import { setTimeout as delay } from "node:timers/promises";
import { cleanupOruChildTempDir } from "@main/engine/process/oru-child-temp";
import { areShownEditsKept } from "@main/files/kept-edits";
import { appLog } from "@main/log/app-log";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { endWatchedProcesses } from "@main/util/reaper";
import type { AppState } from "./app-state";
import { confirmEditorDiscard, confirmEndingWork } from "./window/questions";
import { unfinishedWork } from "./window/unfinished-work";
import { unsavedTextsWritten } from "./window/unsaved-texts";

/** How long a signal waits for an answer: the kill that follows it may come after ten seconds, and loses more. */
const SIGNAL_PATIENCE_MS = 5000;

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
    // A signal, as at a logout, leaves no time for questions, but for one about what would be gone for good.
    const endsWork = !quit.bySignal && unfinishedWork(state).length > 0;
    const losesEdits = () => editorGuard.needsPrompt() && !(quit.bySignal && areShownEditsKept());
    if (!endsWork && !losesEdits()) {
      state.isQuitting = true;
      return;
    }
    quit.preventDefault();
    if (endsWork && !(await confirmEndingWork(state))) return;
    if (losesEdits()) {
      const answer = confirmEditorDiscard(state);
      const discards = quit.bySignal
        ? ((await Promise.race([answer, delay(SIGNAL_PATIENCE_MS, null)])) ?? true)
        : await answer;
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
