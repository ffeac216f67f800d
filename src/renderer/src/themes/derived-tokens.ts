/*
 * Defines how the colours a theme leaves out follow from its few seeds. Seven tokens take a seed's
 * value directly, and the others are CSS expressions over `var()` references, which the browser
 * resolves. The same expressions are searched as text to find which tokens depend on a seed, so
 * their references must all be written by the one helper.
 */
import type { SeedName, TokenName } from "@shared/themes/tokens";

const SEED_TO_TOKEN = {
  app: "app",
  surface: "surface",
  text: "primary",
  accent: "accent",
  success: "success",
  warning: "warning",
  error: "error",
} as const satisfies Record<SeedName, TokenName>;

export type SeedToken = (typeof SEED_TO_TOKEN)[SeedName];

/**
 * The inverse of the table above, to be changed together with it. Only `text` and `primary` differ
 * in name.
 */
export const TOKEN_FOR_SEED: Record<SeedToken, SeedName> = {
  app: "app",
  surface: "surface",
  primary: "text",
  accent: "accent",
  success: "success",
  warning: "warning",
  error: "error",
};

export function cssVarForToken(token: TokenName): string {
  return `--color-${token}`;
}

function reference(token: TokenName): string {
  return `var(${cssVarForToken(token)})`;
}

/**
 * `percent` is the share of `other`: 8 gives 92% of the base and 8% of the other colour.
 */
function mix(base: TokenName, other: TokenName, percent: number): string {
  return `color-mix(in oklab, ${reference(base)}, ${reference(other)} ${percent}%)`;
}

/**
 * `percent` is the share that is see-through: 82 leaves an opaque base at 18% opacity.
 */
function wash(base: TokenName, percent: number): string {
  return `color-mix(in oklab, ${reference(base)}, transparent ${percent}%)`;
}

/** Expressions for the style engine, so that a token follows whatever its operands are set to. */
export const DERIVED_TOKENS: Record<Exclude<TokenName, SeedToken>, string> = {
  "surface-hover": mix("surface", "primary", 8),
  card: mix("surface", "primary", 6),
  elevated: mix("surface", "primary", 14),
  highlight: reference("surface"),
  "highlight-strong": reference("card"),
  secondary: mix("primary", "app", 15),
  muted: mix("primary", "app", 35),
  dim: mix("primary", "app", 52),
  faint: mix("primary", "app", 65),
  ghost: mix("primary", "app", 73),
  inverse: reference("app"),
  border: mix("surface", "primary", 15),
  "border-strong": mix("surface", "primary", 25),
  "border-strong-hover": mix("surface", "primary", 35),
  focus: reference("accent"),
  "accent-hover": mix("accent", "primary", 15),
  "accent-fg": mix("accent", "primary", 30),
  "accent-bg": wash("accent", 82),
  "success-bg": wash("success", 85),
  "warning-bg": wash("warning", 85),
  "error-hover": mix("error", "primary", 15),
  "error-bg": wash("error", 85),
  info: reference("accent-fg"),
  "info-bg": wash("info", 85),
  special: reference("accent-fg"),
  "special-bg": wash("special", 85),
  "chat-column": reference("app"),
  "chat-column-border": reference("border"),
  scrollbar: reference("border"),
  "scrollbar-hover": reference("elevated"),
  "md-code": reference("accent-fg"),
  "md-pre-bg": reference("surface"),
};

/** The tokens that a seed's colour goes into, at first or second hand. */
export function tokensMadeOf(seed: SeedName): TokenName[] {
  const made: TokenName[] = [SEED_TO_TOKEN[seed]];
  const derived = Object.entries(DERIVED_TOKENS) as [TokenName, string][];
  // `made` grows while it is walked, so tokens found here are searched for in turn: `accent` finds
  // `accent-fg`, that finds `info`, and that finds `info-bg`. The check for duplicates keeps the
  // walk finite.
  for (const source of made)
    for (const [token, expression] of derived)
      if (expression.includes(reference(source)) && !made.includes(token)) made.push(token);
  return made;
}
