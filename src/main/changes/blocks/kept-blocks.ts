import { randomUUID } from "node:crypto";
import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { blockInline, flattenBlocks } from "@shared/content/reference-blocks";
import { referenceURL } from "@shared/content/workspace-references";
import { MONTH } from "@shared/util/day-number";
import { matches, type Part, partOf } from "../matching-parts";
import { cellsOf, keptBlock, writtenItem, writtenItems } from "./kept-block";

/** A block without those below it. */
interface Line extends Part {
  depth: number;
  block: PageBlock;
}

/** Of an item that was read as a plain line. */
const NUMBER = /^\d{1,9}\.\s/;

const linesOf = (blocks: PageBlock[], depth = 0): Line[] =>
  blocks.flatMap((block) => [
    {
      ...partOf(writtenItems(blockInline(block)).replace(NUMBER, ""), block.type),
      depth,
      block: { ...block, children: [] },
    },
    ...linesOf(block.children, depth + 1),
  ]);

function documentOf(lines: Pick<Line, "depth" | "block">[]): PageDocument {
  const document: PageDocument = [];
  const above: PageBlock[] = [];
  for (const { depth, block } of lines) {
    above.length = Math.min(depth, above.length);
    (above.at(-1)?.children ?? document).push(block);
    above.push(block);
  }
  return document;
}

function withItems(block: PageBlock, change: (items: InlineItem[]) => InlineItem[]): PageBlock {
  if (block.type !== "table") return { ...block, content: change(block.content) };
  const rows = block.content.rows.map((row) => ({
    cells: cellsOf(row).map((cell) => ({ ...cell, content: change(cell.content) })),
  }));
  return { ...block, content: { ...block.content, rows } };
}

/** Puts the page's mentions back into blocks that were read from its text, where each is a name with an address. */
function mentionsOf(document: PageDocument): (block: PageBlock) => PageBlock {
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

/** In a text, two lists that only an empty line divides are one, whose numbers don't count on: that is read as plain lines. */
function listItem(block: PageBlock): PageBlock {
  const [first, ...others] = block.type === "paragraph" ? block.content : [];
  if (first?.type !== "text" || !NUMBER.test(first.text)) return block;
  const text = first.text.replace(NUMBER, "");
  if (MONTH.test(text)) return block;
  return { ...block, type: "numberedListItem", content: joinTexts([{ ...first, text }, ...others]) };
}

/**
 * The blocks of a page whose text is written anew. Both texts are read, and what is the same in both stays as it is: a text
 * can't tell all that blocks hold.
 */
export function keptBlocks(document: PageDocument, oldText: PageBlock[], newText: PageBlock[]): PageDocument {
  const withMentions = mentionsOf(document);
  const [old, next] = [linesOf(oldText.map(withMentions)), linesOf(newText.map(withMentions))];
  // A text has no empty lines. Each stays below the block that it stood under.
  const lines = linesOf(document);
  const isEmpty = ({ text }: Line) => /^ (?:paragraph|quote)$/.test(text);
  const written = lines.every(isEmpty) ? lines : lines.filter((line) => !isEmpty(line));
  function emptyBelow(line?: Line): Line[] {
    const below = lines.slice(line ? lines.indexOf(line) + 1 : 0);
    const end = below.findIndex((each) => written.includes(each));
    return end < 0 ? below : below.slice(0, end);
  }
  const stored = matches(written, old, "in place");
  const earlier = matches(old, next);
  function ownOf(line?: Line): Line | undefined {
    const read = line && earlier.get(line);
    return read && stored.get(read);
  }
  const staying = new Set(next.map(ownOf));

  const kept: Pick<Line, "depth" | "block">[] = [];
  let waiting = emptyBelow();
  let indent = 0;
  for (const [index, line] of next.entries()) {
    const read = earlier.get(line);
    const own = ownOf(line);
    const above = kept.at(-1)?.block;
    const isSame = JSON.stringify(read?.block) === JSON.stringify(line.block);
    // The editor writes some blocks as two.
    const words = line.text.replace(/^ .*|\\$/, "");
    if (read && !own && isSame && written.some(({ text }) => text.includes(words))) continue;

    const around = own ? [own.block] : [above, ownOf(next[index + 1])?.block];
    const block = around.some((each) => each?.type === "numberedListItem")
      ? listItem(line.block)
      : line.block;
    // Nor does a text tell how far most blocks are indented.
    if (own && read) indent = own.depth - read.depth;
    const depth = Math.max(0, line.depth + indent);

    const before = own && written[written.indexOf(own) - 1];
    if (before && !staying.has(before) && waiting.length === 0) waiting = emptyBelow(before);
    // What goes on with a list stands above the empty lines that followed it.
    const isNextItem = !own && block.type.endsWith("ListItem") && above?.type === block.type;
    const isFirstItem = /^1\.\s/.test(writtenItems(blockInline(line.block)));
    const isDue = (empty: Line) => empty.depth >= depth && (!isNextItem || isFirstItem);
    kept.push(...waiting.filter(isDue));
    waiting = waiting.filter((empty) => !isDue(empty));

    const ownBlock = own && read && (isSame ? own.block : keptBlock(own.block, read.block, block));
    kept.push({ depth, block: ownBlock ?? { ...block, id: randomUUID() } });
    if (own) waiting.push(...emptyBelow(own));
  }
  return documentOf([...kept, ...waiting]);
}
