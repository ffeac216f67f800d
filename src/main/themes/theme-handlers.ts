/*
 * Connects the theme channels to the theme store, the exchange of theme files, the gallery and the
 * calling window. What is stored goes to one folder, whose path is looked up anew for each call.
 * Work that fetches something or opens a dialog runs inside `reporting` and answers with `OK` and
 * its result, or with `CANCELED` when no path was chosen. Listing, saving and deleting return the
 * store's own answer.
 */
import type { IpcContext } from "@main/ipc/context";
import { CANCELED, OK, reporting } from "@main/ipc/reporting";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { t } from "@shared/i18n/translate";
import { validateThemeFile } from "@shared/themes/theme-file";
import { exportThemeFile, importThemeFile, installThemeFromUrl } from "./theme-exchange";
import { fetchGalleryImage, fetchGalleryThemes } from "./theme-gallery";
import { baseThemeId, deleteUserTheme, listUserThemes, saveUserTheme } from "./theme-store";
import { toWindowBackgroundColor } from "./window-background";

const THEMES_DIR_NAME = "themes";

const themesDir = () => getGuiDataPath(THEMES_DIR_NAME);
/**
 * Built for each dialog, so that the label is looked up when the dialog opens and not when the
 * module loads.
 */
const fileFilters = () => [{ name: t("dialogs.theme.fileFilterName"), extensions: ["json"] }];

export function registerThemeHandlers({ handle, shell }: IpcContext): void {
  handle("themes:list", () => listUserThemes(themesDir()));
  handle("themes:save", (file, existingId) => saveUserTheme(themesDir(), file, existingId));
  handle("themes:delete", (id) => deleteUserTheme(themesDir(), id));

  handle("themes:install-from-url", (url) =>
    reporting(async () => ({ ...OK, theme: await installThemeFromUrl(themesDir(), url) })),
  );

  handle("themes:export", (data) =>
    reporting(async () => {
      // Checked before the dialog opens, so that unusable data fails before anybody is asked for a
      // path. The suggested file name also needs the validated name.
      const file = validateThemeFile(data);
      const path = await shell.dialogs.save({
        title: t("dialogs.theme.exportTitle"),
        defaultPath: `${baseThemeId(file)}.json`,
        filters: fileFilters(),
      });
      if (!path) return CANCELED;
      await exportThemeFile(path, file);
      return OK;
    }),
  );

  handle("themes:import", () =>
    reporting(async () => {
      const title = t("dialogs.theme.importTitle");
      // An empty selection leaves `path` undefined, which counts as canceled.
      const [path] = await shell.dialogs.open({ title, kind: "file", filters: fileFilters() });
      return path ? { ...OK, theme: await importThemeFile(themesDir(), path) } : CANCELED;
    }),
  );

  handle("themes:gallery-list", () => reporting(async () => ({ ...OK, themes: await fetchGalleryThemes() })));

  handle("themes:gallery-image", (url) =>
    reporting(async () => {
      if (url === undefined) throw new Error("url must be a string");
      return { ...OK, ...(await fetchGalleryImage(url)) };
    }),
  );

  handle("themes:set-window-background", (value, caller) => {
    const color = toWindowBackgroundColor(value);
    // A value that isn't accepted gives null, and the window keeps the colour it has.
    if (color) caller.page.window.setBackgroundColor(color);
  });
}
