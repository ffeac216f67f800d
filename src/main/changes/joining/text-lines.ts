import type { InlineItem } from "@shared/content/page-document";
import { inlineText } from "@shared/content/reference-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import { splitItems } from "../blocks/split-items";
import { type Part, partOf } from "../matching/parts";
import { partsOf, SENTENCES, wordsOf } from "./field-words";

export interface TextLine extends Part {
  /** What stands before its words: breaks, blanks, and the dash of an item. */
  sign: string;
  items: InlineItem[];
}

export const plainText = (items: InlineItem[]) => items.map(inlineText).join("");

const lineOf = (sign: string, items: InlineItem[]): TextLine => ({
  ...partOf(plainText(items)),
  sign,
  items,
});

/** Blank lines belong to the next one. The first one has the breaks that it would have behind another one. */
export function linesIn(text: InlineItem[]): TextLine[] {
  let breaks = "";
  const lines = splitItems(text, "\n").flatMap(([first, ...others]) => {
    breaks += "\n";
    if (!first || !plainText([first, ...others]).trim()) return [];
    const [blanks = ""] = (first.type === "text" && /^\s*(?:[-•*]\s+)?/.exec(first.text)) || [];
    const words = first.type === "text" ? { ...first, text: first.text.slice(blanks.length) } : first;
    const line = lineOf(breaks + blanks, [words, ...others]);
    breaks = "";
    return [line];
  });
  const [first, ...others] = lines;
  const usual =
    others
      .map(({ sign }) => /^\n+/.exec(sign)?.[0] ?? "")
      .sort()
      .at(-1) ?? "\n";
  return first ? [{ ...first, sign: first.sign.replace(/^\n+/, usual) }, ...others] : [];
}

/**
 * Who makes two lines of "Bus at 9. Then a boat." has changed none of its words, and somebody else may have. So lines count as
 * one until all is joined, if another version has the end of a sentence in one and the beginning of a sentence in the other side
 * by side.
 */
export function wholeLines(texts: TextLine[][]): TextLine[][] {
  const wordsIn = ({ items }: TextLine) => wordsOf(plainText(items));
  const neighbours = new Set(
    texts.flat().flatMap((line) => {
      const words = wordsIn(line).map(({ text }) => text);
      return words.slice(1).map((word, n) => `${words[n]} ${word}`);
    }),
  );
  function isOneWith(above: TextLine, line: TextLine): boolean {
    const ends = partsOf(wordsIn(above), SENTENCES).map((words) => words.at(-1)?.text);
    const starts = partsOf(wordsIn(line), SENTENCES).map(([word]) => word?.text);
    return ends.some((end) => starts.some((start) => neighbours.has(`${end} ${start}`)));
  }
  return texts.map((lines) => {
    const whole: TextLine[] = [];
    for (const [place, line] of lines.entries()) {
      const [last, above] = [whole.at(-1), lines[place - 1]];
      if (last && above && isOneWith(above, line))
        whole[whole.length - 1] = lineOf(last.sign, [...last.items, textItem(line.sign), ...line.items]);
      else whole.push(line);
    }
    return whole;
  });
}
