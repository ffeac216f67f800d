import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { blockInline, flattenBlocks, inlineText } from "@shared/content/reference-blocks";
import { referenceURL, type ShownReference } from "@shared/content/workspace-references";
import { withCells, writtenItem } from "./kept-block";

/** One of the workspace's pages, with what its record is called: a page shows that, and a text may tell it, too. */
export interface KnownMention {
  mention: ShownReference;
  names: string[];
}

/** One blank of two. Where an agent has left out the other, it is the one between two words. */
const SECOND_BLANK = /(?<=^|[\s\p{Ps}\p{Pi}\p{Lo}]) $/u;

function withItems(block: PageBlock, change: (items: InlineItem[]) => InlineItem[]): PageBlock {
  if (block.type !== "table") return { ...block, content: change(block.content) };
  return {
    ...block,
    content: withCells(block.content, (cell) => ({ ...cell, content: change(cell.content) })),
  };
}

/** Shortens the words before each mention that has no label. */
function shortenBefore(items: InlineItem[], cut: (words: string, mention: ShownReference) => string) {
  const kept: InlineItem[] = [];
  for (const item of items) {
    if (item.type === "reference" && !item.props.label) {
      const before = kept.splice(kept.findLastIndex(({ type }) => type !== "text") + 1);
      let { length } = cut(before.map(inlineText).join(""), item.props);
      for (const words of before) {
        const text = inlineText(words).slice(0, length);
        kept.push({ ...words, text } as InlineItem);
        length -= text.length;
      }
    }
    kept.push(item);
  }
  return kept;
}

/** Puts mentions back into blocks that were read from a text, where each is a name with an address. */
export function mentionsOf(
  document: PageDocument,
  known: KnownMention[] = [],
): (block: PageBlock) => PageBlock {
  const own = flattenBlocks(document).flatMap(blockInline);
  const others = known.map(({ mention }): InlineItem => ({ type: "reference", props: mention }));
  const mentions = new Map<string, InlineItem>();
  const behindWords = new Set<string>();
  for (const [place, item] of [...others, ...own].entries()) {
    if (item.type !== "reference") continue;
    const address = referenceURL(item.props);
    if (item.props.label) mentions.set(writtenItem(item), item);
    mentions.set(`(${address})`, item);
    const before = own[place - others.length - 1];
    if (before && /\S$/.test(inlineText(before))) behindWords.add(address);
  }
  const names = new Map(known.map((each) => [referenceURL(each.mention), each.names]));
  /** Such a mention leaves a blank before its address, and an agent may have put the name there. */
  const withoutName = (words: string, mention: ShownReference) => {
    const address = referenceURL(mention);
    const name = names.get(address)?.find((each) => each && words.trimEnd().endsWith(each));
    if (name) return words.trimEnd().slice(0, -name.length);
    return words.replace(behindWords.has(address) ? / $/ : SECOND_BLANK, "");
  };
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
  const readItems = (items: InlineItem[]) => joinTexts(shortenBefore(read(items), withoutName));
  const readBlock = (block: PageBlock): PageBlock => ({
    ...(block.type === "codeBlock" ? block : withItems(block, readItems)),
    children: block.children.map(readBlock),
  });
  return readBlock;
}
