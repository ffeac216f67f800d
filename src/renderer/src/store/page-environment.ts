/*
 * Gives the store its connection to the page: user themes, the look and language from the
 * settings, and the remembered order of project tabs.
 */
import { applyLanguageSetting } from "@renderer/i18n/language";
import { applyThemeSettings, watchSystemTheme } from "@renderer/themes/apply-theme";
import { rememberBootTheme } from "@renderer/themes/boot-theme";
import { setUserThemes } from "@renderer/themes/theme-registry";
import { applyUiFont, applyUiFontSize } from "@renderer/themes/ui-font";
import type { StoreEnvironment } from "./store";
import { readProjectTabOrder, rememberProjectTabOrder } from "./workspaces/project-tab-order";

export const pageEnvironment: StoreEnvironment = {
  setUserThemes,
  async applyAppearance(settings, effectiveTheme) {
    applyThemeSettings(settings);
    rememberBootTheme(settings);
    watchSystemTheme(effectiveTheme);
    applyUiFontSize(settings.fontSize);
    applyUiFont(settings.uiFontFamily);
    // Only this step is awaited, so the theme and font calls don't wait for the language, and a
    // rejection here reaches the caller.
    await applyLanguageSetting(settings.language);
  },
  readProjectTabOrder,
  rememberProjectTabOrder,
};
