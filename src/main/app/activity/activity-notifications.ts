import { loadAppSettings } from "@main/settings/settings-store";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { ActivationIntent } from "@shared/workspaces/workspace-activity";
import { showNotification } from "../show-notification";
import { notificationBody, shouldNotify } from "./notify-decision";
import type { ActivityNotification } from "./workspace-activity";

/** Desktop notifications about workspaces, and the way back from a click to the conversation. */
export function createActivityNotifier(context: WorkspaceContext) {
  const { shell, workspaceManager, windowControls, iconPath } = context;
  /** For a page that is not there yet to hear of the click. */
  let pendingActivation: ActivationIntent | null = null;

  const findWorkspace = (id: string) =>
    workspaceManager.getWorkspaces().find((workspace) => workspace.id === id);

  function activate(intent: ActivationIntent): void {
    const exists = findWorkspace(intent.workspaceId) !== undefined;
    if (exists) pendingActivation = intent;
    const hadPage = windowControls.getWindow() !== null;
    windowControls.showWindow();
    if (hadPage && exists) context.broadcast("event:activate-workspace", intent);
  }

  return {
    async notify({ kind, ...intent }: ActivityNotification): Promise<void> {
      const settings = await loadAppSettings(workspaceManager);
      const workspace = findWorkspace(intent.workspaceId);
      const wanted = shouldNotify({
        enabled: settings.desktopNotifications,
        windowFocused: windowControls.getWindow()?.isFocused() ?? false,
        eventWorkspaceId: intent.workspaceId,
        activeWorkspaceId: workspaceManager.getActiveWorkspaceId(),
      });
      if (!wanted || !workspace) return;
      await showNotification(shell, {
        title: workspace.name,
        body: notificationBody(kind, intent.sessionPath !== undefined),
        iconPath,
        onClick: () => activate(intent),
      });
    },

    takePendingActivation(): ActivationIntent | null {
      const intent = pendingActivation;
      pendingActivation = null;
      return intent;
    },
  };
}
