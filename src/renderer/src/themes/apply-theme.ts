import { SYSTEM_THEME_ID } from "@shared/themes/builtin-ids";
import { createEmitter } from "@shared/util/emitter";
import { useSyncExternalStore } from "react";
import {
  registeredOrFallback,
  resolveSystemThemeSlot,
  SYSTEM_THEME_DEFAULTS,
  themeFileOrFallback,
} from "./theme-registry";
import { applyThemeVars, resolveThemeVars } from "./theme-vars";

const DARK_SCHEME_QUERY = "(prefers-color-scheme: dark)";

export interface ThemeSettings {
  theme: string;
  systemLightTheme: string;
  systemDarkTheme: string;
}

const applied = createEmitter();
let appliedThemeId: string | undefined;
let appliedVarNames: string[] = [];
let systemSlots = SYSTEM_THEME_DEFAULTS;
let systemScheme: MediaQueryList | undefined;
let previewActive = false;

/** The concrete id a setting stands for; only "system" needs resolving. */
export function resolveThemeId(themeId: string): string {
  if (themeId !== SYSTEM_THEME_ID) return themeId;
  const kind = matchMedia(DARK_SCHEME_QUERY).matches ? "dark" : "light";
  return resolveSystemThemeSlot(kind, systemSlots[kind]);
}

export function isLightTheme(themeId: string | null | undefined): boolean {
  return !!themeId && themeFileOrFallback(resolveThemeId(themeId)).kind === "light";
}

export function applyTheme(themeId: string): void {
  const id = registeredOrFallback(resolveThemeId(themeId));
  const file = themeFileOrFallback(id);
  const root = document.documentElement;
  appliedVarNames = applyThemeVars(root, resolveThemeVars(file), appliedVarNames);
  root.classList.toggle("light", file.kind === "light");
  root.style.colorScheme = file.kind;
  appliedThemeId = id;
  applied.emit();
}

export function applyThemeSettings(settings: ThemeSettings): void {
  systemSlots = { light: settings.systemLightTheme, dark: settings.systemDarkTheme };
  applyTheme(settings.theme);
}

/** Follows the operating system's appearance for the life of the page. Only the first call counts. */
export function watchSystemTheme(getEffectiveThemeId: () => string): void {
  if (systemScheme) return;
  systemScheme = matchMedia(DARK_SCHEME_QUERY);
  systemScheme.addEventListener("change", () => {
    if (!previewActive && getEffectiveThemeId() === SYSTEM_THEME_ID) applyTheme(SYSTEM_THEME_ID);
  });
}

/** While the theme editor shows its preview, the operating system must not paint over it. */
export function setThemePreviewActive(active: boolean): void {
  previewActive = active;
}

export function getAppliedThemeId(): string | undefined {
  return appliedThemeId;
}

/** Listeners run after every apply, also of the same theme. */
export const subscribeAppliedTheme = applied.on;

export function useAppliedThemeId(): string | undefined {
  return useSyncExternalStore(subscribeAppliedTheme, getAppliedThemeId);
}
