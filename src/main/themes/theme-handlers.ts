import type { IpcContext } from "@main/ipc/context";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { deleteUserTheme, listUserThemes, saveUserTheme } from "./theme-store";
import { toWindowBackgroundColor } from "./window-background";

const THEMES_DIR_NAME = "themes";

const themesDir = () => getGuiDataPath(THEMES_DIR_NAME);

export function registerThemeHandlers({ handle }: IpcContext): void {
  handle("themes:list", () => listUserThemes(themesDir()));
  handle("themes:save", (file, existingId) => saveUserTheme(themesDir(), file, existingId));
  handle("themes:delete", (id) => deleteUserTheme(themesDir(), id));

  handle("themes:set-window-background", (value, caller) => {
    const color = toWindowBackgroundColor(value);
    if (color) caller.page.window.setBackgroundColor(color);
  });
}
