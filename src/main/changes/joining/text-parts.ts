import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem } from "@shared/content/page-document";
import { inlineText } from "@shared/content/reference-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import { type Part, partOf } from "@shared/matching/parts";
import { splitItems } from "../blocks/split-items";

/** A paragraph, or a line of one. */
export interface TextPart extends Part {
  /** The breaks before it. The first one has those that it would have behind another one. */
  breaks: string;
  items: InlineItem[];
}

/** How far a line is indented, and the dash of an item. */
export const DASH = /^\s*(?:[-•*]\s+)?/;
/** The dash, or the number of a step, once it is marked. "- 2. Mai" has neither. */
export const LEAD = /^\s*(?:[-•*]\s+(?!\d+[.)]\s)|\uFDD0\d+[.)]\s+)/;
/** What can stand before the number of an item, or before its words. */
const BULLET = /^\s*(?:[-•*]\s+(?!\d+[.)]\s))?(?:\[[ x]\]\s+)?/i;

/**
 * Puts a sign that stands in no text before the number of each step. Steps count from one, so "3. Mai: Flug" is none. But a known
 * one stays a step, though the one above it is gone.
 */
function withMarks(text: string, known: string[] = []): string {
  /** The last one of each indentation. */
  const last = new Map<string, number>();
  return text.replace(
    /^([^\S\n]*)(\d+)(?=([.)]\s.*))/gm,
    (start, indent: string, number: string, words: string) => {
      const marked = `${indent}\uFDD0${number}`;
      const isNext = number === "1" || Number(number) === (last.get(indent) ?? 0) + 1;
      if (!isNext && !known.includes(marked + words)) return start;
      last.set(indent, Number(number));
      return marked;
    },
  );
}

/** Marks the steps if somebody has counted them anew: who adds one changes those below it, but none of their words. */
export function markSteps(texts: string[]): string[] {
  const [old = [], ...others] = texts.map((text) => text.split("\n").map((line) => line.replace(BULLET, "")));
  const wordsOf = (line: string) => line.replace(/^\d+[.)]\s+/, "");
  const words = new Set(old.map(wordsOf));
  const isCounted = (line: string) => !old.includes(line) && words.has(wordsOf(line));
  if (!others.flat().some(isCounted)) return texts;
  const steps = withMarks(texts[0] ?? "").split("\n");
  return texts.map((text) => withMarks(text, steps));
}

export const unmarkSteps = (text: string) => text.replaceAll("\uFDD0", "");

export const plainText = (items: InlineItem[]) => items.map(inlineText).join("");

/** One of several that stand below each other. */
export function textPart(lines: Pick<TextPart, "breaks" | "items">[]): TextPart {
  const items = lines.flatMap((line, n) => (n > 0 ? [textItem(line.breaks), ...line.items] : line.items));
  const text = plainText(items);
  return {
    ...partOf(unmarkSteps(text.replace(LEAD, "").replace(DASH, "")).toLowerCase()),
    indent: text.search(/\S/),
    breaks: lines[0]?.breaks ?? "",
    items,
  };
}

/** The lines of a text, or its paragraphs, which blank lines divide. */
export function partsIn(text: InlineItem[], what: "lines" | "paragraphs"): TextPart[] {
  const groups: Pick<TextPart, "breaks" | "items">[][] = [];
  let breaks = "";
  for (const items of splitItems(text, "\n")) {
    breaks += "\n";
    if (!plainText(items).trim()) continue;
    if (what === "lines" || breaks !== "\n" || groups.length === 0) groups.push([]);
    groups.at(-1)?.push({ breaks, items: joinTexts(items) });
    breaks = "";
  }
  const [first, ...others] = groups.map(textPart);
  const usual =
    others
      .map((part) => part.breaks)
      .sort()
      .at(-1) ?? (what === "lines" ? "\n" : "\n\n");
  return first ? [{ ...first, breaks: usual }, ...others] : [];
}
