/*
 * Rebuilds inline items so that neighbouring words of one look merge, within a link only if the
 * address is the same. Line breaks that lead a text go to the text before it, even inside a link.
 * Words are copied into new items, so appending leaves the input unchanged.
 */
import type { InlineItem } from "@shared/content/page-document";
import { type TextItem, textItem } from "./markdown-words";

/**
 * Styles that are off don't count, nor does order: { bold: true, italic: false } looks like {
 * bold: true }.
 */
const lookOf = (styles: TextItem["styles"]) =>
  Object.entries(styles)
    .filter(([, value]) => value)
    .sort()
    .join();

/** As the editor has them: words of one look are one item, and the end of a line belongs to the words before it. */
export function joinedItems(items: InlineItem[]): InlineItem[] {
  const all: InlineItem[] = [];

  function addEnds(ends: string): void {
    const last = all.at(-1);
    const before = last?.type === "link" ? last.content.at(-1) : last;
    if (before?.type === "text") before.text += ends;
    else if (ends) all.push(textItem(ends));
  }

  function addWords(text: string, styles: TextItem["styles"], href?: string): void {
    let last = all.at(-1);
    if (href !== undefined && !(last?.type === "link" && last.href === href)) {
      last = { type: "link", href, content: [] };
      all.push(last);
    }
    const words: InlineItem[] = href !== undefined && last?.type === "link" ? last.content : all;
    const before = words.at(-1);
    if (before?.type === "text" && lookOf(before.styles) === lookOf(styles)) before.text += text;
    else words.push(textItem(text, styles));
  }

  for (const item of items) {
    if (item.type === "reference") {
      all.push(item);
      continue;
    }
    for (const { text, styles } of item.type === "link" ? item.content : [item]) {
      // After a bold "a", a plain "\nb" gives bold "a\n" and plain "b"; a text of breaks alone
      // adds no item of its own there.
      const words = text.replace(/^\n+/, "");
      addEnds(text.slice(0, text.length - words.length));
      if (words) addWords(words, styles, item.type === "link" ? item.href : undefined);
    }
  }
  return all;
}
