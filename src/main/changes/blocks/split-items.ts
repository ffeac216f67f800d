/*
 * Cuts inline content into parts wherever a text item holds the sign; other items, such as links,
 * stay whole.
 */
import type { InlineItem } from "@shared/content/page-document";

/** What stands before, between and behind a sign. */
export function splitItems(items: InlineItem[], sign: string): InlineItem[][] {
  const parts: InlineItem[][] = [[]];
  for (const item of items) {
    const [first = "", ...others] = item.type === "text" ? item.text.split(sign) : [];
    parts.at(-1)?.push(item.type === "text" ? { ...item, text: first } : item);
    // With the sign "|", "a|b|c" ends the open part with "a", then "b" and "c" open their own, and
    // later items join "c".
    if (item.type === "text") parts.push(...others.map((text) => [{ ...item, text }]));
  }
  return parts;
}
