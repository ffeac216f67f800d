import { isInDialog } from "@renderer/kit/dialog-focus";
import { SHORTCUT_HANDLERS } from "@renderer/shortcuts/shortcut-handlers";
import { useAppStore } from "@renderer/store/app-store";
import { sessionTabToClose } from "@renderer/store/interface/visibility";
import type { MenuAction } from "@shared/app/channels";
import { t } from "@shared/i18n/translate";
import { useEffect } from "react";

const store = useAppStore.getState;

const MENU_ACTIONS: Record<MenuAction, () => unknown> = {
  "menu:new-session": SHORTCUT_HANDLERS.newSession,
  "menu:close-session": async () => {
    const runtimeId = sessionTabToClose(store());
    if (runtimeId) await store().closeSessionTab(runtimeId);
  },
  "menu:new-workspace": () => store().setCurrentView("settings"),
  "menu:open-project": async () => {
    const folder = await oruDesktop.system
      .openDialog({ title: t("dialogs.openProject.title") })
      .catch(() => null);
    if (folder) await store().openFolderAsWorkspace(folder);
  },
};

/** Like the shortcuts, the menu's keys leave the window behind a dialog as it is, or a form would go with it. */
function runMenuAction(action: MenuAction): void {
  const { activeElement } = document;
  // The menu itself stands in the sidebar, which is modal in a narrow window.
  if (isInDialog(activeElement) && !activeElement?.closest("[data-sidebar]")) return;
  MENU_ACTIONS[action]();
}

export function useMenuActions(): void {
  useEffect(() => oruDesktop.onMenuAction(runMenuAction), []);
}
