import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { applyThemeSettings, type ThemeSettings } from "@renderer/themes/apply-theme";
import { registerThemes } from "@renderer/themes/theme-registry";
import type { ThemeEntry } from "@shared/themes/theme-file";

/** Paints the theme that the settings choose, unsaved edits included. */
export function applyChosenTheme(): void {
  const state = useAppStore.getState();
  applyThemeSettings({
    theme: effectiveSetting(state, "theme"),
    systemLightTheme: effectiveSetting(state, "systemLightTheme"),
    systemDarkTheme: effectiveSetting(state, "systemDarkTheme"),
  });
}

/** On the screen at once; stored only by Save. */
export function chooseTheme(change: Partial<ThemeSettings>): void {
  useAppStore.getState().setSettingsDraft(change);
  applyChosenTheme();
}

/** For a theme that the host has just stored. */
export function adoptTheme(entry: ThemeEntry): void {
  registerThemes([entry]);
  chooseTheme({ theme: entry.id });
}
