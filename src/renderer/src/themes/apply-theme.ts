import { SYSTEM_THEME_ID } from "@shared/themes/builtin-ids";
import type { ThemeFile } from "@shared/themes/theme-file";
import { createEmitter } from "@shared/util/emitter";
import { useSyncExternalStore } from "react";
import {
  registeredOrFallback,
  resolveSystemThemeSlot,
  SYSTEM_THEME_DEFAULTS,
  themeFileOrFallback,
} from "./theme-registry";
import { applyThemeVars, resolveThemeVars, type ThemeVars } from "./theme-vars";

const DARK_SCHEME_QUERY = "(prefers-color-scheme: dark)";
const FADE_TIME = "--quick";

export interface ThemeSettings {
  theme: string;
  systemLightTheme: string;
  systemDarkTheme: string;
}

const applied = createEmitter();
let appliedThemeId: string | undefined;
let paintedVars: ThemeVars = {};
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

function paint(file: ThemeFile): void {
  const root = document.documentElement;
  const vars = resolveThemeVars(file);
  applyThemeVars(root, vars, paintedVars);
  paintedVars = vars;
  root.classList.toggle("light", file.kind === "light");
  root.style.colorScheme = file.kind;
}

export function applyTheme(themeId: string): void {
  if (previewActive) return;
  const id = registeredOrFallback(resolveThemeId(themeId));
  paint(themeFileOrFallback(id));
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
    if (getEffectiveThemeId() === SYSTEM_THEME_ID) applyTheme(SYSTEM_THEME_ID);
  });
}

/** Paints a draft. Nothing paints over it until the preview is ended. */
export function previewTheme(file: ThemeFile): void {
  previewActive = true;
  // A colour that fades in would trail behind the picker.
  document.documentElement.style.setProperty(FADE_TIME, "0s");
  paint(file);
}

/** What the variables on the screen come to. */
export function effectiveThemeVars(): ThemeVars {
  const computed = getComputedStyle(document.documentElement);
  return Object.fromEntries(
    Object.keys(paintedVars).map((name) => [name, computed.getPropertyValue(name).trim()]),
  );
}

/** The caller then applies the theme that should follow. */
export function endThemePreview(): void {
  previewActive = false;
  document.documentElement.style.removeProperty(FADE_TIME);
}

export function getAppliedThemeId(): string | undefined {
  return appliedThemeId;
}

/** Listeners run after every apply, also of the same theme. */
export const subscribeAppliedTheme = applied.on;

export function useAppliedThemeId(): string | undefined {
  return useSyncExternalStore(subscribeAppliedTheme, getAppliedThemeId);
}
