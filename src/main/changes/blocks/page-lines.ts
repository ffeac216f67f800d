import { joinTexts } from "@shared/content/join-texts";
import type { PageBlock } from "@shared/content/page-document";
import { blockInline } from "@shared/content/reference-blocks";
import type { Part } from "@shared/matching/parts";
import { MONTH } from "@shared/util/day-number";
import { linePart, NUMBER } from "./kept-block";

/** A block without those below it. */
export interface Line extends Part {
  block: PageBlock;
  depth: number;
  /** Only a page has such lines, and no text. */
  isEmpty: boolean;
}

/** In a text, two lists that only an empty line divides are one, whose numbers don't count on: that is read as plain lines. */
export function listItem(block: PageBlock): PageBlock {
  const [first, ...others] = block.type === "paragraph" ? block.content : [];
  if (first?.type !== "text" || !NUMBER.test(first.text)) return block;
  const text = first.text.replace(NUMBER, "");
  if (MONTH.test(text)) return block;
  return { ...block, type: "numberedListItem", content: joinTexts([{ ...first, text }, ...others]) };
}

/** Many plans have a bold line above each day instead of a heading. */
export const isTitle = ({ type, content }: PageBlock) =>
  type === "heading" ||
  (type === "paragraph" &&
    content.length > 0 &&
    content.every((item) => item.type === "text" && item.styles.bold === true));

export const linesOf = (blocks: PageBlock[], depth = 0): Line[] =>
  blocks.flatMap((block) => {
    const part = linePart(blockInline(listItem(block)), block.type);
    const isEmpty = !part.text && (block.type === "paragraph" || block.type === "quote");
    const line = {
      ...part,
      isTitle: depth === 0 && isTitle(block),
      isEmpty,
      depth,
      block: { ...block, children: [] },
    };
    return [line, ...linesOf(block.children, depth + 1)];
  });
