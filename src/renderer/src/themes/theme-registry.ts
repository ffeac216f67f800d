/*
 * Holds the themes that can be chosen, by id, starting with the built-in ones. Changes go through
 * one function that updates the map, takes a new snapshot and then tells the listeners. Lookups
 * fall back to a default, so callers get a usable theme for an unknown id too.
 */
import { isBuiltinThemeId } from "@shared/themes/builtin-ids";
import type { ThemeEntry, ThemeFile, ThemeKind } from "@shared/themes/theme-file";
import { createEmitter } from "@shared/util/emitter";
import { useSyncExternalStore } from "react";
import { DARK } from "./builtin/dark";
import { BUILTIN_THEMES } from "./builtin-themes";

export const FALLBACK_THEME_ID = "dark";

export const SYSTEM_THEME_DEFAULTS: Record<ThemeKind, string> = { light: "light", dark: "dark" };

const registry = new Map(BUILTIN_THEMES.map(({ id, file }) => [id, file]));
const changed = createEmitter();
let registered: readonly ThemeEntry[] = BUILTIN_THEMES;

export function registerThemes(entries: readonly ThemeEntry[]): void {
  for (const { id, file } of entries) registry.set(id, file);
  // React compares snapshots by identity, so the array is rebuilt on a change and otherwise
  // returned as it is; a new one on each read would render without end.
  registered = Array.from(registry, ([id, file]) => ({ id, file }));
  changed.emit();
}

export function setUserThemes(entries: readonly ThemeEntry[]): void {
  // A Map allows deleting the current key while its keys are being walked.
  for (const id of registry.keys()) if (!isBuiltinThemeId(id)) registry.delete(id);
  registerThemes(entries);
}

export function getRegisteredThemes(): readonly ThemeEntry[] {
  return registered;
}

export function useRegisteredThemes(): readonly ThemeEntry[] {
  return useSyncExternalStore(changed.on, getRegisteredThemes);
}

export function registeredOrFallback(themeId: string): string {
  return registry.has(themeId) ? themeId : FALLBACK_THEME_ID;
}

export function themeFileOrFallback(themeId: string): ThemeFile {
  return registry.get(registeredOrFallback(themeId)) ?? DARK;
}

/** A slot that names a deleted theme, or one of the other kind, gives the kind's default. */
export function resolveSystemThemeSlot(kind: ThemeKind, themeId: string): string {
  // An unknown id has no kind, so it fails the same comparison as a theme of the wrong kind.
  return registry.get(themeId)?.kind === kind ? themeId : SYSTEM_THEME_DEFAULTS[kind];
}
