/*
 * Flattens a theme file into CSS custom properties and writes them to an element. Values may be
 * expressions that refer to other properties, so changing one can recolour many without rewriting
 * them.
 */
import type { ThemeFile } from "@shared/themes/theme-file";
import { SYNTAX_KEYS, type SyntaxKey, TOKEN_NAMES, type TokenName } from "@shared/themes/tokens";
import { DEFAULT_SYNTAX } from "./default-syntax";
import { cssVarForToken, DERIVED_TOKENS, type SeedToken, TOKEN_FOR_SEED } from "./derived-tokens";

export type ThemeVars = Record<string, string>;

export function cssVarForSyntax(key: SyntaxKey): string {
  return `--cm-${key}`;
}

function isSeedToken(token: TokenName): token is SeedToken {
  return token in TOKEN_FOR_SEED;
}

export function resolveToken(file: ThemeFile, token: TokenName): string {
  // An override wins over a seed and a derivation alike. Without one, `primary` takes the seed
  // `text`, and `card` takes its mixing expression.
  return (
    file.overrides?.[token] ??
    (isSeedToken(token) ? file.seeds[TOKEN_FOR_SEED[token]] : DERIVED_TOKENS[token])
  );
}

/** The custom properties of a theme: the same names for every theme. */
export function resolveThemeVars(file: ThemeFile): ThemeVars {
  const vars: ThemeVars = {};
  for (const token of TOKEN_NAMES) vars[cssVarForToken(token)] = resolveToken(file, token);
  for (const key of SYNTAX_KEYS)
    vars[cssVarForSyntax(key)] = file.syntax?.[key] ?? DEFAULT_SYNTAX[file.kind][key];
  return vars;
}

/** Writes only what differs from `previous`, the variables of the call before. */
export function applyThemeVars(target: HTMLElement, vars: ThemeVars, previous: ThemeVars): void {
  // Names missing from `vars` are not removed, which relies on each theme having the same set. An
  // empty `previous` writes everything.
  for (const [name, value] of Object.entries(vars))
    if (value !== previous[name]) target.style.setProperty(name, value);
}
