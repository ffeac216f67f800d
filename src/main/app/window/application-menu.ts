import type { Menu, MenuItem } from "@main/shell/window-types";
import type { MenuAction } from "@shared/app/channels";
import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";
import { reloadMainWindowWithGuard } from "./main-window";

const SEPARATOR: MenuItem = { type: "separator" };

/** Builds the menu in the current language and installs it. */
export function createApplicationMenu(state: AppState): void {
  const { windows } = state.shell;
  const send = (action: MenuAction) => () => windows.getFocused()?.send(action);
  const reload = (ignoreCache: boolean) => () => void reloadMainWindowWithGuard(state, ignoreCache);

  const closeItems: MenuItem[] =
    process.platform === "darwin"
      ? [
          {
            label: t("workspaceTabs.closeSessionTab"),
            accelerator: "Command+W",
            click: send("menu:close-session"),
          },
          { label: t("menu.close"), accelerator: "Shift+Command+W", role: "close" },
        ]
      : [{ label: t("menu.close"), role: "close" }];

  const menus: Menu[] = [
    {
      label: t("menu.file"),
      items: [
        { label: t("common.newSession"), click: send("menu:new-session") },
        {
          label: t("menu.newWorkspace"),
          accelerator: "CmdOrCtrl+Shift+N",
          click: send("menu:new-workspace"),
        },
        { label: t("menu.openProject"), accelerator: "CmdOrCtrl+O", click: send("menu:open-project") },
        SEPARATOR,
        { label: t("app.quit"), role: "quit" },
      ],
    },
    {
      label: t("menu.edit"),
      items: [
        { label: t("menu.undo"), role: "undo" },
        { label: t("menu.redo"), role: "redo" },
        SEPARATOR,
        { label: t("common.cut"), role: "cut" },
        { label: t("common.copy"), role: "copy" },
        { label: t("common.paste"), role: "paste" },
        { label: t("common.selectAll"), role: "selectAll" },
      ],
    },
    {
      label: t("menu.view"),
      items: [
        { label: t("menu.reload"), accelerator: "CmdOrCtrl+R", click: reload(false) },
        { label: t("menu.forceReload"), accelerator: "Shift+CmdOrCtrl+R", click: reload(true) },
        { label: t("menu.toggleDevTools"), role: "toggleDevTools" },
        SEPARATOR,
        { label: t("menu.actualSize"), role: "resetZoom" },
        { label: t("menu.zoomIn"), role: "zoomIn" },
        { label: t("menu.zoomOut"), role: "zoomOut" },
        SEPARATOR,
        { label: t("menu.toggleFullScreen"), role: "toggleFullScreen" },
      ],
    },
    {
      label: t("menu.window"),
      items: [
        { label: t("menu.minimize"), role: "minimize" },
        { label: t("menu.zoom"), role: "zoom" },
        ...closeItems,
      ],
    },
  ];
  windows.setMenu(menus);
}
