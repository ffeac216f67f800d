/*
 * Builds the application menu as plain data: four sections of entries and separators, made afresh
 * on each call from the platform string alone. An entry names a role, an action or a reload with
 * or without the cache, and the action's type comes from the declared menu events, so a misspelt
 * one fails to compile. Nothing here runs an entry or listens for its keys; that is left to
 * whoever reads the result.
 */
import type { TextKey } from "@shared/i18n/translate";
import type { MenuRole } from "@shared/shell/menu-roles";
import type { MenuAction } from "./channels";

/** Its label's key is also its name between page and host. */
export type MenuEntry = { label: TextKey; accelerator?: string } & (
  | { role: MenuRole }
  | { action: MenuAction }
  | { reload: { ignoreCache: boolean } }
);

export interface MenuSection {
  label: TextKey;
  /**
   * A separator is a bare string among objects, so a reader must test for it before reaching for a
   * label.
   */
  entries: (MenuEntry | "separator")[];
}

/**
 * Command+W goes to the session tab here, which is why closing by role has to sit on
 * Shift+Command+W.
 */
const MAC_CLOSE_ENTRIES: MenuEntry[] = [
  { label: "workspaceTabs.closeSessionTab", accelerator: "Command+W", action: "menu:close-session" },
  { label: "menu.close", accelerator: "Shift+Command+W", role: "close" },
];
const CLOSE_ENTRIES: MenuEntry[] = [{ label: "menu.close", role: "close" }];

/** The host carries this menu out, and the page draws it. */
export function applicationMenu(platform: string): MenuSection[] {
  // Only the last section depends on the platform: "darwin" gets two close entries, and any other
  // value, even an unknown one, gets the single entry.
  return [
    {
      label: "menu.file",
      entries: [
        { label: "common.newSession", action: "menu:new-session" },
        { label: "menu.newWorkspace", accelerator: "CmdOrCtrl+Shift+N", action: "menu:new-workspace" },
        { label: "menu.openProject", accelerator: "CmdOrCtrl+O", action: "menu:open-project" },
        "separator",
        { label: "app.quit", role: "quit" },
      ],
    },
    {
      label: "menu.edit",
      entries: [
        { label: "menu.undo", role: "undo" },
        { label: "menu.redo", role: "redo" },
        "separator",
        { label: "common.cut", role: "cut" },
        { label: "common.copy", role: "copy" },
        { label: "common.paste", role: "paste" },
        { label: "common.selectAll", role: "selectAll" },
      ],
    },
    {
      label: "menu.view",
      entries: [
        { label: "menu.reload", accelerator: "CmdOrCtrl+R", reload: { ignoreCache: false } },
        { label: "menu.forceReload", accelerator: "Shift+CmdOrCtrl+R", reload: { ignoreCache: true } },
        { label: "menu.toggleDevTools", role: "toggleDevTools" },
        "separator",
        { label: "menu.actualSize", role: "resetZoom" },
        { label: "menu.zoomIn", role: "zoomIn" },
        { label: "menu.zoomOut", role: "zoomOut" },
        "separator",
        { label: "menu.toggleFullScreen", role: "toggleFullScreen" },
      ],
    },
    {
      label: "menu.window",
      entries: [
        { label: "menu.minimize", role: "minimize" },
        { label: "menu.zoom", role: "zoom" },
        ...(platform === "darwin" ? MAC_CLOSE_ENTRIES : CLOSE_ENTRIES),
      ],
    },
  ];
}
