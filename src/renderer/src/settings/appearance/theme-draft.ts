import { BUILTIN_THEMES } from "@renderer/themes/builtin-themes";
import { tokensMadeOf } from "@renderer/themes/derived-tokens";
import { MAX_NAME_LENGTH, type ThemeFile } from "@shared/themes/theme-file";
import type { SeedName, TokenName } from "@shared/themes/tokens";

/** A new theme replaces a stored one of the same name and kind, so a fork starts with a name of its own. */
export function forkTheme(base: ThemeFile, newName: string, takenNames: readonly string[]): ThemeFile {
  const ending = (suffix: string) => newName.slice(0, MAX_NAME_LENGTH - suffix.length).trimEnd() + suffix;
  let name = ending("");
  for (let number = 2; takenNames.includes(name); number++) name = ending(` ${number}`);
  return { ...base, name };
}

/**
 * The built-in themes pin most colours, so a copy of one would keep its look whatever the user chooses. What is made of the
 * seed follows it again, unless the user has pinned it.
 */
export function withSeed(theme: ThemeFile, seed: SeedName, value: string): ThemeFile {
  const isBuiltin = (token: TokenName) =>
    BUILTIN_THEMES.some(({ file }) => file.overrides?.[token] === theme.overrides?.[token]);
  return tokensMadeOf(seed)
    .filter(isBuiltin)
    .reduce((changed, token) => withPin(changed, "overrides", token), {
      ...theme,
      seeds: { ...theme.seeds, [seed]: value },
    });
}

/** Without a value the pin goes, and with the last pin its map. */
export function withPin(
  theme: ThemeFile,
  map: "overrides" | "syntax",
  key: string,
  value?: string,
): ThemeFile {
  const { [map]: before, ...rest } = theme;
  const pins = Object.entries({ ...before, [key]: value }).filter(([, color]) => color !== undefined);
  return pins.length > 0 ? { ...rest, [map]: Object.fromEntries(pins) } : rest;
}

/** The host refuses an author or a description that is there but empty. */
export function withoutBlankTexts({ author, description, ...theme }: ThemeFile): ThemeFile {
  return {
    ...theme,
    ...(author?.trim() && { author: author.trim() }),
    ...(description?.trim() && { description: description.trim() }),
  };
}
