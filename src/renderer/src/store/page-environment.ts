import { applyLanguageSetting } from "@renderer/i18n/language";
import { applyThemeSettings, watchSystemTheme } from "@renderer/themes/apply-theme";
import { rememberBootTheme } from "@renderer/themes/boot-theme";
import { setUserThemes } from "@renderer/themes/theme-registry";
import { applyUiFont } from "@renderer/themes/ui-font";
import type { StoreEnvironment } from "./store";
import { readProjectTabOrder, rememberProjectTabOrder } from "./workspaces/project-tab-order";

export const pageEnvironment: StoreEnvironment = {
  setUserThemes,
  async applyAppearance(settings, effectiveTheme) {
    applyThemeSettings(settings);
    rememberBootTheme(settings);
    watchSystemTheme(effectiveTheme);
    document.documentElement.style.fontSize = `${settings.fontSize}px`;
    applyUiFont(settings.uiFontFamily);
    await applyLanguageSetting(settings.language);
  },
  readProjectTabOrder,
  rememberProjectTabOrder,
};
