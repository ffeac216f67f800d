/*
 * Joins each built-in id to its theme file and to the translation key of its name. Both tables are
 * typed by the id, so an id without a file or a name does not compile.
 */
import { type TextKey, t } from "@shared/i18n/translate";
import { BUILTIN_THEME_IDS, type BuiltinThemeId, isBuiltinThemeId } from "@shared/themes/builtin-ids";
import type { ThemeEntry, ThemeFile } from "@shared/themes/theme-file";
import { BREEZE_CLAUDIUS } from "./builtin/breeze-claudius";
import { BREEZE_DARK } from "./builtin/breeze-dark";
import { BREEZE_LIGHT } from "./builtin/breeze-light";
import { DARK } from "./builtin/dark";
import { GRUVBOX } from "./builtin/gruvbox";
import { LIGHT } from "./builtin/light";
import { NORD } from "./builtin/nord";

const FILES: Record<BuiltinThemeId, ThemeFile> = {
  dark: DARK,
  light: LIGHT,
  nord: NORD,
  gruvbox: GRUVBOX,
  "breeze-dark": BREEZE_DARK,
  "breeze-light": BREEZE_LIGHT,
  "breeze-claudius": BREEZE_CLAUDIUS,
};

/**
 * The order comes from the id list, not from the table above.
 */
export const BUILTIN_THEMES: ThemeEntry[] = BUILTIN_THEME_IDS.map((id) => ({ id, file: FILES[id] }));

/**
 * `as const` keeps the keys as literals, which `satisfies` checks against the known text keys
 * without widening them.
 */
const BUILTIN_THEME_NAME_KEYS = {
  dark: "themes.builtin.dark",
  light: "themes.builtin.light",
  nord: "themes.builtin.nord",
  gruvbox: "themes.builtin.gruvbox",
  "breeze-dark": "themes.builtin.breeze-dark",
  "breeze-light": "themes.builtin.breeze-light",
  "breeze-claudius": "themes.builtin.breeze-claudius",
} as const satisfies Record<BuiltinThemeId, TextKey>;

/** Built-in themes are named in the interface language; all others keep their own names. */
export function themeDisplayName(id: string, fileName: string): string {
  // Translated on each call, not once at load. The id check also narrows the type for the lookup.
  return isBuiltinThemeId(id) ? t(BUILTIN_THEME_NAME_KEYS[id]) : fileName;
}
