import { writeLocal } from "@renderer/util/local-storage";
import { SYSTEM_THEME_ID } from "@shared/themes/builtin-ids";
import type { ThemeKind } from "@shared/themes/theme-file";
import type { ThemeSettings } from "./apply-theme";
import { resolveSystemThemeSlot, themeFileOrFallback } from "./theme-registry";
import { resolveToken } from "./theme-vars";

/** Read by theme-boot.js before the page's first paint. */
const BOOT_THEME_STORAGE_KEY = "oru-desktop.boot-theme";

interface BootPaint {
  app: string;
  text: string;
  kind: ThemeKind;
}

function bootPaint(themeId: string): BootPaint {
  const file = themeFileOrFallback(themeId);
  return { app: resolveToken(file, "app"), text: resolveToken(file, "primary"), kind: file.kind };
}

/** Stores a paint for each appearance, since the system's may change before the next start. */
export function rememberBootTheme({ theme, systemLightTheme, systemDarkTheme }: ThemeSettings): void {
  const paintFor = (kind: ThemeKind, slot: string) =>
    bootPaint(theme === SYSTEM_THEME_ID ? resolveSystemThemeSlot(kind, slot) : theme);
  const record = { light: paintFor("light", systemLightTheme), dark: paintFor("dark", systemDarkTheme) };
  writeLocal(BOOT_THEME_STORAGE_KEY, JSON.stringify(record));
}
