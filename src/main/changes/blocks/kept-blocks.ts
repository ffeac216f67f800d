import { randomUUID } from "node:crypto";
import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { blockInline, flattenBlocks } from "@shared/content/reference-blocks";
import { referenceURL } from "@shared/content/workspace-references";
import { MONTH } from "@shared/util/day-number";
import { matches, type Part } from "../matching-parts";
import { cellsOf, keptBlock, linePart, NUMBER, writtenItem, writtenItems } from "./kept-block";

/** A block without those below it. */
interface Line extends Part {
  depth: number;
  block: PageBlock;
}

const linesOf = (blocks: PageBlock[], depth = 0): Line[] =>
  blocks.flatMap((block) => [
    { ...linePart(blockInline(listItem(block)), block.type), depth, block: { ...block, children: [] } },
    ...linesOf(block.children, depth + 1),
  ]);

/** `read` is what stands there in the text. */
type KeptLine = Pick<Line, "depth" | "block"> & { read?: PageBlock };

/** What stands between two items divides their list in the text, and what is indented does so only there. */
function withNumber(block: PageBlock, read: PageBlock | undefined, above: PageBlock[]): PageBlock {
  const number = read?.type === "numberedListItem" && read.props.start;
  if (block.type !== "numberedListItem" || !number || above.every(({ type }) => type !== block.type))
    return block;
  const { start, ...props } = block.props;
  return { ...block, props: above.at(-1)?.type === block.type ? props : { ...block.props, start: number } };
}

function documentOf(lines: KeptLine[]): PageDocument {
  const document: PageDocument = [];
  const above: PageBlock[] = [];
  for (const { depth, block, read } of lines) {
    above.length = Math.min(depth, above.length);
    const siblings = above.at(-1)?.children ?? document;
    const numbered = withNumber(block, read, siblings);
    siblings.push(numbered);
    above.push(numbered);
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

  /** How far a block is indented, which a text doesn't tell of most. */
  const indentOf = (line?: Line) => (line ? (ownOf(line)?.depth ?? 0) - (earlier.get(line)?.depth ?? 0) : 0);

  const kept: KeptLine[] = [];
  let waiting = emptyBelow();
  let indent = 0;
  /** The last line, and those that it stands below. */
  let outer: { type: string; depth: number; indent: number }[] = [];
  for (const [index, line] of next.entries()) {
    const read = earlier.get(line);
    const own = ownOf(line);
    const above = kept.at(-1)?.block;
    const isSame = JSON.stringify(read?.block) === JSON.stringify(line.block);
    // The editor writes some blocks as two.
    const words = line.text.replace(/^ .*|\\$/, "");
    if (read && !own && isSame && written.some(({ text }) => text.includes(words))) continue;

    const around = own ? [own.block] : [above, ownOf(next[index + 1])?.block];
    const isNumbered = around.some((each) => each?.type === "numberedListItem");
    const readAs = isNumbered ? listItem : (each: PageBlock) => each;
    const block = readAs(line.block);
    const isItem = block.type.endsWith("ListItem");
    const isFirstItem =
      /^1\.\s/.test(writtenItems(blockInline(line.block))) ||
      (block.type === "numberedListItem" && !block.props.start && above?.type !== block.type);
    // What is new goes on with its list, or stands as far out as what follows it.
    const list = isItem && outer.findLast(({ type }) => type === block.type);
    const following = indentOf(next.slice(index).find(ownOf));
    if (own) indent = following;
    else if (line.depth === 0 && !(list && isFirstItem))
      indent = list ? list.indent : Math.min(following, ...waiting.map((empty) => empty.depth));
    const depth = Math.max(0, line.depth + indent);
    outer = [...outer.filter((each) => each.depth < depth), { type: block.type, depth, indent }];

    const before = own && written[written.indexOf(own) - 1];
    if (before && !staying.has(before) && waiting.length === 0) waiting = emptyBelow(before);
    // What goes on with a list stands above the empty lines that followed it.
    const isNextItem = list && !isFirstItem;
    const isDue = (empty: Line) =>
      (own && lines.indexOf(own) > lines.indexOf(empty)) ||
      (!isNextItem && empty.depth >= Math.max(depth, following));
    kept.push(...waiting.filter(isDue));
    waiting = waiting.filter((empty) => !isDue(empty));

    const ownBlock = own && read && (isSame ? own.block : keptBlock(own.block, readAs(read.block), block));
    kept.push({ depth, block: ownBlock ?? { ...block, id: randomUUID() }, read: line.block });
    if (own) waiting.push(...emptyBelow(own));
  }
  return documentOf([...kept, ...waiting]);
}
