/*
 * Builds the one object through which handler groups, start-up and the quit reach the host's
 * services. The channels made from the shell's IPC are spread into it, so `broadcast`, `handle`
 * and `on` sit beside the terminals, tray and tags. Each call makes a new set of services and a
 * new set of approved attachment paths, so all who must share them need the same context.
 */
import { createHostChannels } from "@main/ipc/channels";
import type { WindowControls } from "@main/ipc/window-controls";
import { appLog } from "@main/log/app-log";
import { ArchivedSessionsManager } from "@main/sessions/archived-sessions";
import { SessionTagManager } from "@main/sessions/session-tags";
import type { Shell } from "@main/shell/shell";
import { WorkspaceTerminals } from "@main/terminal/workspace-terminals";
import { GlobalDictationShortcut } from "@main/voice/global-dictation-shortcut";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { TrayManager } from "./tray/tray-manager";

/** Every service that more than one handler group, or the quit, has to reach. */
export interface AppContext extends WorkspaceContext {
  tagManager: SessionTagManager;
  archivedSessions: ArchivedSessionsManager;
  terminalService: WorkspaceTerminals;
  globalDictationShortcut: GlobalDictationShortcut;
  tray: TrayManager;
}

export function createAppContext(
  shell: Shell,
  workspaceManager: WorkspaceManager,
  windowControls: WindowControls,
  iconPath: string,
): AppContext {
  const channels = createHostChannels(shell.ipc);
  const terminalService = new WorkspaceTerminals();
  // Ties terminals to the life of their workspace; otherwise they would be stopped only at the
  // quit, through `stopAll`.
  workspaceManager.onWorkspaceRemoved((workspaceId) => terminalService.stop(workspaceId));

  return {
    ...channels,
    shell,
    workspaceManager,
    windowControls,
    iconPath,
    // Asks the manager on each call, because the active workspace can change and a kept result
    // would go stale. Throwing spares callers a null check.
    getActiveOru() {
      const oru = workspaceManager.getActiveOruManager();
      if (!oru) throw new Error("No active workspace or Oru not running");
      return oru;
    },
    approvedAttachmentPaths: new Set(),
    tagManager: new SessionTagManager(),
    archivedSessions: new ArchivedSessionsManager(),
    terminalService,
    tray: new TrayManager(shell, windowControls, iconPath),
    globalDictationShortcut: new GlobalDictationShortcut(
      shell.shortcuts,
      () => channels.broadcast("event:voice-shortcut", null),
      (accelerator) =>
        appLog.warn(
          "voice",
          `Could not register the system-wide dictation shortcut ${accelerator}; another app may use it`,
        ),
    ),
  };
}
