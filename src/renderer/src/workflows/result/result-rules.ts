/*
 * Rules for putting a parsed result into words: how a key reads, what sums up a value, what an
 * item of a list is called, and which strings need room of their own. They draw nothing
 * themselves.
 */
import { t } from "@shared/i18n/translate";
import { isObject, isString } from "@shared/util/guards";

const IDENTITY_KEYS = ["title", "name", "label", "id", "key", "slug"];
const MAX_CHIP_CHARS = 140;
/**
 * Matches a line break anywhere, a heading mark at the very start, or two of the marks in a row:
 * "**done**" matches, "snake_case" does not.
 */
const LOOKS_LIKE_MARKDOWN = /[\r\n]|^#{1,6}\s|[*_`]{2}/;

export function isLongResultText(value: unknown): value is string {
  return isString(value) && (value.length > MAX_CHIP_CHARS || LOOKS_LIKE_MARKDOWN.test(value));
}

/** "nextSteps" reads "Next Steps", "open_questions" reads "Open questions". */
export function resultLabel(key: string): string {
  // A key of separators alone, such as "__", ends up empty here and is then shown unchanged.
  const words = key
    .replace(/([a-z0-9])([A-Z])/g, "$1 $2")
    .replace(/[_-]+/g, " ")
    .trim();
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : key;
}

export function resultShape(value: unknown): string {
  if (Array.isArray(value)) return t("workflows.result.itemCount", { count: value.length });
  if (isObject(value)) return t("workflows.result.fieldCount", { count: Object.keys(value).length });
  if (isString(value)) return t("workflows.result.characterCount", { count: value.length });
  return value === null ? t("workflows.result.emptyShape") : typeof value;
}

export function resultItemTitle(item: Record<string, unknown>, index: number): string {
  // The order of `IDENTITY_KEYS` decides, so a title wins over a name. Blank strings and values
  // that are not strings are passed over: `{ id: 7 }` at index 0 is titled as item 1.
  const names = IDENTITY_KEYS.map((key) => item[key]).filter(isString);
  return names.find((name) => name.trim()) ?? t("workflows.result.itemTitle", { index: index + 1 });
}

export function resultItemFields(item: Record<string, unknown>): [string, unknown][] {
  return Object.entries(item).filter(([key]) => !IDENTITY_KEYS.includes(key.toLowerCase()));
}
