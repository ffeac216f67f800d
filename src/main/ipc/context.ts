import { GlobalDictationShortcut } from "@main/app/global-dictation-shortcut";
import { TrayManager } from "@main/app/tray/tray-manager";
import type { WindowControls } from "@main/app/window/window-controls";
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { appLog } from "@main/log/app-log";
import { ArchivedSessionsManager } from "@main/sessions/archived-sessions";
import { SessionTagManager } from "@main/sessions/session-tags";
import type { Shell } from "@main/shell/shell";
import { WorkspaceTerminals } from "@main/terminal/workspace-terminals";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { createHostChannels, type HostChannels } from "./channels";

/** What every handler group receives. */
export interface IpcContext extends HostChannels {
  shell: Shell;
  workspaceManager: WorkspaceManager;
  windowControls: WindowControls;
  /** The application icon, for notifications and the tray; empty when there is none. */
  iconPath: string;
  getActiveOru(): OruRpcManager;
  /** Files the user picked in the attachment dialog during this run; readable wherever they lie. */
  approvedAttachmentPaths: Set<string>;
  tagManager: SessionTagManager;
  archivedSessions: ArchivedSessionsManager;
  terminalService: WorkspaceTerminals;
  globalDictationShortcut: GlobalDictationShortcut;
  tray: TrayManager;
}

export function createIpcContext(
  shell: Shell,
  workspaceManager: WorkspaceManager,
  windowControls: WindowControls,
  iconPath: string,
): IpcContext {
  const channels = createHostChannels(shell.ipc);
  const terminalService = new WorkspaceTerminals();
  workspaceManager.onWorkspaceRemoved((workspaceId) => terminalService.stop(workspaceId));

  return {
    ...channels,
    shell,
    workspaceManager,
    windowControls,
    iconPath,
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
