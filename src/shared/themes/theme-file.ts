/*
 * Turns an unknown value into a theme file by checking it field by field and building a new object
 * from the known fields. Unknown fields at the top level are dropped, while unknown keys inside a
 * color map are refused. The helpers for text and colors throw a translated ThemeValidationError,
 * so the first problem ends the validation. A theme's id can be derived from its name separately.
 */
import { type Translate, t } from "@shared/i18n/translate";
import { isObject, isString } from "@shared/util/guards";
import {
  SEED_NAMES,
  type SeedName,
  SYNTAX_KEYS,
  type SyntaxKey,
  TOKEN_NAMES,
  type TokenName,
} from "./tokens";

export const THEME_SCHEMA_V1 = "oru-theme/v1";
export const MAX_THEME_FILE_BYTES = 262_144;
export const MAX_NAME_LENGTH = 64;
export const MAX_DESCRIPTION_LENGTH = 280;

/**
 * Three, four, six or eight digits in either case: #abc and #AABBCCDD pass, #abcde doesn't.
 */
const HEX_COLOR = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i;
/**
 * Needs lower case and commas. The alpha is optional and ends at 1, so .5 and 1.0 pass, but 1.5
 * and 50% don't.
 */
const RGB_COLOR = /^rgba?\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}\s*(?:,\s*(?:0|1|0?\.\d+|1\.0+)\s*)?\)$/;

export type ThemeKind = "dark" | "light";

export interface ThemeFile {
  $schema: typeof THEME_SCHEMA_V1;
  name: string;
  kind: ThemeKind;
  author?: string;
  description?: string;
  seeds: Record<SeedName, string>;
  overrides?: Partial<Record<TokenName, string>>;
  syntax?: Partial<Record<SyntaxKey, string>>;
}

export interface ThemeEntry {
  id: string;
  file: ThemeFile;
}

class ThemeValidationError extends Error {
  override name = "ThemeValidationError";
}

/** The normalised theme; throws the first failed check. Pass `tEnglish` when the message only reaches a log. */
export function validateThemeFile(data: unknown, translate: Translate = t): ThemeFile {
  if (!isObject(data)) throw new ThemeValidationError(translate("errors.theme.mustBeJsonObject"));
  if (data.$schema !== THEME_SCHEMA_V1) {
    throw new ThemeValidationError(
      translate("errors.theme.unsupportedSchema", { expected: THEME_SCHEMA_V1 }),
    );
  }
  const name = requireText(data.name, "name", MAX_NAME_LENGTH, translate);
  const { kind } = data;
  if (kind !== "dark" && kind !== "light")
    throw new ThemeValidationError(translate("errors.theme.kindInvalid"));
  const author = validateOptionalText(data.author, "author", MAX_NAME_LENGTH, translate);
  const description = validateOptionalText(
    data.description,
    "description",
    MAX_DESCRIPTION_LENGTH,
    translate,
  );

  // Optional fields are spread in only when given, so an absent one leaves no key behind. Seeds
  // must be complete; overrides and syntax may name just some of their keys.
  return {
    $schema: THEME_SCHEMA_V1,
    name,
    kind,
    ...(author !== undefined && { author }),
    ...(description !== undefined && { description }),
    seeds: requireColorMap(data.seeds, SEED_NAMES, "seeds", true, translate),
    ...(data.overrides !== undefined && {
      overrides: requireColorMap(data.overrides, TOKEN_NAMES, "overrides", false, translate),
    }),
    ...(data.syntax !== undefined && {
      syntax: requireColorMap(data.syntax, SYNTAX_KEYS, "syntax", false, translate),
    }),
  };
}

/**
 * The literal passed as requireAll picks the type: true promises every key, false a partial map.
 */
type ColorMap<Key extends string, All extends boolean> = All extends true
  ? Record<Key, string>
  : Partial<Record<Key, string>>;

function requireColorMap<Key extends string, All extends boolean>(
  data: unknown,
  allowedKeys: readonly Key[],
  label: string,
  requireAll: All,
  translate: Translate = t,
): ColorMap<Key, All> {
  if (!isObject(data)) throw new ThemeValidationError(translate("errors.theme.mustBeObject", { label }));
  for (const [key, value] of Object.entries(data)) {
    if (!allowedKeys.some((allowed) => allowed === key)) {
      throw new ThemeValidationError(translate("errors.theme.unknownKey", { label, key }));
    }
    if (!isColorValue(value))
      throw new ThemeValidationError(translate("errors.theme.notValidColor", { label, key }));
  }
  // Unknown keys and bad colors were refused above, so only absence is left to check. The first
  // gap in the order of allowedKeys is reported.
  const missing = requireAll ? allowedKeys.find((key) => !Object.hasOwn(data, key)) : undefined;
  if (missing) throw new ThemeValidationError(translate("errors.theme.missingKey", { label, key: missing }));
  return { ...data } as ColorMap<Key, All>;
}

export function isColorValue(value: unknown): value is string {
  return isString(value) && (value === "transparent" || HEX_COLOR.test(value) || RGB_COLOR.test(value));
}

function validateOptionalText(
  value: unknown,
  label: string,
  maxLength: number,
  translate: Translate = t,
): string | undefined {
  // Only undefined counts as left out; null or a blank string is refused.
  return value === undefined ? undefined : requireText(value, label, maxLength, translate);
}

function requireText(value: unknown, label: string, max: number, translate: Translate): string {
  // The length is measured before trimming: 64 letters and a trailing space fail a limit of 64.
  if (isString(value) && value.length <= max && value.trim() !== "") return value.trim();
  throw new ThemeValidationError(translate("errors.theme.textFieldInvalid", { label, max }));
}

/** Empty for a name without Latin letters or digits. */
export function themeIdFromName(name: string): string {
  // Each run of other characters becomes one hyphen, so at most one is left to strip at either
  // end: "Café Noir!" gives "caf-noir". Different names can end up with the same id.
  return name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
}
