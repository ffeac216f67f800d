import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { blockInline, flattenBlocks } from "@shared/content/reference-blocks";
import { referenceURL } from "@shared/content/workspace-references";
import { withCells, writtenItem } from "./kept-block";

function withItems(block: PageBlock, change: (items: InlineItem[]) => InlineItem[]): PageBlock {
  if (block.type !== "table") return { ...block, content: change(block.content) };
  return {
    ...block,
    content: withCells(block.content, (cell) => ({ ...cell, content: change(cell.content) })),
  };
}

/** Puts the page's mentions back into blocks that were read from its text, where each is a name with an address. */
export function mentionsOf(document: PageDocument): (block: PageBlock) => PageBlock {
  const mentions = new Map<string, InlineItem>();
  for (const item of flattenBlocks(document).flatMap(blockInline)) {
    if (item.type !== "reference") continue;
    mentions.set(writtenItem(item), item);
    mentions.set(`(${referenceURL(item.props)})`, item);
  }
  // The longest first, since each ends with another.
  const written = Array.from(mentions).sort(([one], [other]) => other.length - one.length);
  const read = (items: InlineItem[]) =>
    written.reduce(
      (all, [words, mention]) =>
        all.flatMap((item) => {
          if (item.type !== "text" || !item.text.includes(words)) return item;
          const texts = item.text.split(words).map((text) => ({ ...item, text }));
          return texts.flatMap((text, index) => (index > 0 ? [mention, text] : text));
        }),
      joinTexts(items),
    );
  const readBlock = (block: PageBlock): PageBlock => ({
    ...(block.type === "codeBlock" ? block : withItems(block, (items) => joinTexts(read(items)))),
    children: block.children.map(readBlock),
  });
  return readBlock;
}
