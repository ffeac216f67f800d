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

const CHOICES = ["theme", "systemLightTheme", "systemDarkTheme"] as const;

/** Whoever had chosen a theme keeps it under its new id, also without a Save. Other unsaved choices stay. */
export async function keepRenamedTheme(from: string, to: string): Promise<void> {
  const { settings, settingsDraft, saveSettings, setSettingsDraft } = useAppStore.getState();
  const renamed = (chosen: Partial<ThemeSettings> | null) =>
    Object.fromEntries(CHOICES.flatMap((key) => (chosen?.[key] === from ? [[key, to]] : [])));
  const stored = renamed(settings);
  if (Object.keys(stored).length > 0) await saveSettings(stored);
  setSettingsDraft({ ...settingsDraft, ...renamed(settingsDraft) });
}
