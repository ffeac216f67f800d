/*
 * Turns the shared menu entries for this platform into shell menu items and installs them. Labels
 * are translated during the build, so another language shows only after another call.
 */
import type { MenuItem } from "@main/shell/window-types";
import { applicationMenu, type MenuEntry } from "@shared/app/application-menu";
import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";
import { reloadMainWindowWithGuard } from "./main-window";

/** Builds the menu in the current language and installs it. */
export function createApplicationMenu(state: AppState): void {
  state.shell.windows.setMenu(
    applicationMenu(process.platform).map(({ label, entries }) => ({
      label: t(label),
      items: entries.map((entry) => (entry === "separator" ? { type: entry } : toItem(entry, state))),
    })),
  );
}

function toItem(entry: MenuEntry, state: AppState): MenuItem {
  // The id is the untranslated label key, so it stays the same in every language.
  const item = { id: entry.label, label: t(entry.label), accelerator: entry.accelerator };
  if ("role" in entry) return { ...item, role: entry.role };
  // The focused window is looked up at the click; without one, nothing is sent.
  if ("action" in entry)
    return { ...item, click: () => state.shell.windows.getFocused()?.send(entry.action) };
  return { ...item, click: () => void reloadMainWindowWithGuard(state, entry.reload.ignoreCache) };
}
