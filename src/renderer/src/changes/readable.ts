import type { ChangeDiff } from "@shared/changes/change-proposals";
import { shownTitle } from "@shared/content/readable-title";
import { canonicalChange } from "@shared/util/canonical";
import { isObject, isString } from "@shared/util/guards";

const asJson = (value: unknown) => JSON.stringify(value, null, 2);

/** A value of a record or page as text: the names of records, the words of a page. */
function readable(value: unknown): string {
  if (value === null || value === undefined) return "—";
  if (Array.isArray(value)) return value.map(readable).join("\n");
  if (!isObject(value)) return String(value);
  if (Array.isArray(value.blocks)) return value.blocks.map(readable).join("\n\n");
  if (isString(value.title))
    return isString(value.recordId) ? shownTitle(value.title, value.recordId) : value.title;
  if ("content" in value) return withAddress(value) + nested(value.children);
  return isString(value.text) ? value.text : asJson(value);
}

/** A link's text may say anything, so the user also has to see where it leads. */
function withAddress({ content, href }: Record<string, unknown>): string {
  const text = readable(content);
  return isString(href) && href !== text ? `${text} (${href})` : text;
}

/** The blocks under a block, further in. */
function nested(children: unknown): string {
  if (!Array.isArray(children) || children.length === 0) return "";
  return `\n${readable(children)}`.replaceAll("\n", "\n  ");
}

interface ChangedField {
  key: string;
  before: string;
  after: string;
}

const PAGE_PLACES = ["parentId", "nextPageId"];

/** The fields that the change alters, those that were there before first. */
export function changedFields({
  before,
  after,
  pageNames = {},
}: Pick<ChangeDiff, "before" | "after" | "pageNames">): ChangedField[] {
  function shownValue(values: Record<string, unknown> | null, key: string): unknown {
    const value = values?.[key] ?? null;
    const isNamed = PAGE_PLACES.includes(key) && isString(value) && Object.hasOwn(pageNames, value);
    return isNamed ? { title: pageNames[value], pageId: value } : value;
  }
  return Object.keys({ ...before, ...after }).flatMap((key) => {
    const [old, next] = [shownValue(before, key), shownValue(after, key)];
    return canonicalChange(old) === canonicalChange(next) ? [] : { key, ...distinctTexts(old, next) };
  });
}

/** Two records may have one name, and a heading's rank isn't in its words. What differs is then shown as it is stored. */
function distinctTexts(before: unknown, after: unknown): Omit<ChangedField, "key"> {
  const texts = { before: readable(before), after: readable(after) };
  if (texts.before !== texts.after) return texts;
  return { before: asJson(onlyIn(before, after)), after: asJson(onlyIn(after, before)) };
}

/** Of a list, the entries that the other one lacks. */
function onlyIn(value: unknown, other: unknown): unknown {
  if (!Array.isArray(value) || !Array.isArray(other)) return value;
  const known = new Set(other.map(canonicalChange));
  return value.filter((entry) => !known.has(canonicalChange(entry)));
}
