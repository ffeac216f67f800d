/*
 * Builds a small theme file for the tests from a name and a kind, dark by default, with that
 * kind's seed colours and no overrides.
 */
import { THEME_SCHEMA_V1, type ThemeFile, type ThemeKind } from "@shared/themes/theme-file";

const STATES = { success: "#3f9160", warning: "#cf9422", error: "#c8483c" };
const SEEDS = {
  dark: { app: "#0f1b26", surface: "#162635", text: "#e3edf5", accent: "#2563eb", ...STATES },
  light: { app: "#fbf7f0", surface: "#f2ebdf", text: "#33291f", accent: "#b5502f", ...STATES },
};

export function theme(name: string, kind: ThemeKind = "dark"): ThemeFile {
  return { $schema: THEME_SCHEMA_V1, name, kind, seeds: SEEDS[kind] };
}
