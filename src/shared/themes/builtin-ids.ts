/** The themes that ship with the page. No user theme may take one of these ids. */
export const BUILTIN_THEME_IDS = [
  "dark",
  "light",
  "nord",
  "gruvbox",
  "breeze-dark",
  "breeze-light",
  "breeze-claudius",
] as const;

export type BuiltinThemeId = (typeof BUILTIN_THEME_IDS)[number];

/** The setting value that follows the operating system's light or dark appearance. */
export const SYSTEM_THEME_ID = "system";

export function isBuiltinThemeId(id: string): id is BuiltinThemeId {
  return BUILTIN_THEME_IDS.some((builtin) => builtin === id);
}
