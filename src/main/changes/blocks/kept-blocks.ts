import { randomUUID } from "node:crypto";
import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { matches } from "@shared/matching/matches";
import { keptBlock } from "./kept-block";
import { type Line, linesOf, listItem } from "./page-lines";
import { type KnownMention, mentionsOf } from "./page-mentions";

/** `read` is what stands there in the text. */
type PlacedLine = Pick<Line, "block" | "depth"> & { read?: PageBlock };

/** A line of the new text. */
interface KnownLine extends PlacedLine {
  read: PageBlock;
  /** What it was in the page. */
  own?: Line;
  /** How much further it was indented there than in the text. What is new has that of the next line that was there. */
  indent: number;
}

/** `isNextItem` tells whether it goes on with a list. */
type IndentedLine = KnownLine & { isNextItem: boolean };

/** The number with which a list begins there, unless it is 1. */
const startOf = (block?: PageBlock) => (block?.type === "numberedListItem" ? block.props.start : undefined);

/** The empty lines below this one, or those at the top. */
function emptyBelow(page: Line[], line?: Line): Line[] {
  const below = page.slice(line ? page.indexOf(line) + 1 : 0);
  const end = below.findIndex(({ isEmpty }) => !isEmpty);
  return end < 0 ? below : below.slice(0, end);
}

/**
 * What each line was. It has that block, with all that a text doesn't tell: the red "Ask Ana" is still red as "Ask Ana soon".
 */
function knownLines(page: Line[], old: Line[], next: Line[]): KnownLine[] {
  const written = page.filter(({ isEmpty }) => !isEmpty);
  const [stored, earlier] = [matches(written, old, "in place"), matches(old, next)];
  const found = next.flatMap((line) => {
    const was = earlier.get(line);
    const own = was && stored.get(was);
    const isSame = JSON.stringify(was?.block) === JSON.stringify(line.block);
    // The editor writes some blocks as two.
    const words = line.text.replace(/\\$/, "");
    if (!own && isSame && written.some(({ text }) => text.includes(words))) return [];
    return { line, was, own, isSame, indent: own && own.depth - was.depth };
  });

  const known: KnownLine[] = [];
  for (const [place, { line, was, own, isSame }] of found.entries()) {
    // Whether a plain "2. Hat" is an item is told by what it was, or by the lines around it.
    const around = own ? [own] : [known.at(-1), found[place + 1]?.own];
    const isNumbered = around.some((each) => each?.block.type === "numberedListItem");
    const readAs = isNumbered ? listItem : (block: PageBlock) => block;
    const block = readAs(line.block);
    const ownBlock = own && was && (isSame ? own.block : keptBlock(own.block, readAs(was.block), block));
    const indent = found.slice(place).find((each) => each.own)?.indent ?? 0;
    const { depth, block: read } = line;
    known.push({ block: ownBlock ?? { ...block, id: randomUUID() }, depth, read, own, indent });
  }
  return known;
}

/**
 * How far each line is indented, which a text doesn't tell of most. What is new goes on with its list, or stands as far out as
 * what follows it: below "1. Open the box" with its indented "With a knife.", "2. Look in" is a step, and "## Tools" is none.
 */
function indentedLines(page: Line[], known: KnownLine[]): IndentedLine[] {
  let indent = 0;
  /** The last line, and those that it stands below. */
  let outer: { type: string; depth: number; indent: number }[] = [];
  return known.map((line, place) => {
    const { type } = line.block;
    const list = type.endsWith("ListItem") ? outer.findLast((each) => each.type === type) : undefined;
    const isFirst =
      /^1\.\s/.test(blockText(line.read)) ||
      (type === "numberedListItem" && !startOf(line.read) && known[place - 1]?.block.type !== type);
    const isNextItem = list !== undefined && !isFirst;
    // What the text has indented stays with the line above, and so does the first item of a list within another.
    if (line.own) indent = line.indent;
    else if (line.depth === 0 && isNextItem) indent = list.indent;
    else if (line.depth === 0 && !list) {
      const last = known.slice(0, place).findLast(({ own }) => own);
      indent = Math.min(line.indent, ...emptyBelow(page, last?.own).map((empty) => empty.depth));
    }
    const depth = Math.max(0, line.depth + indent);
    outer = [...outer.filter((each) => each.depth < depth), { type, depth, indent }];
    return { ...line, depth, isNextItem };
  });
}

/**
 * Where the empty lines go. Each stays below the line that it stood under, and below what goes on with a list there: a new last
 * step stands above the empty line that followed the steps.
 */
function withEmptyLines(page: Line[], lines: IndentedLine[]): PlacedLine[] {
  const written = page.filter(({ isEmpty }) => !isEmpty);
  const staying = new Set(lines.map(({ own }) => own));
  let waiting = emptyBelow(page);
  const placed = lines.flatMap((line) => {
    const { own, depth, indent, isNextItem } = line;
    const before = own && written[written.indexOf(own) - 1];
    if (before && !staying.has(before) && waiting.length === 0) waiting = emptyBelow(page, before);
    const isDue = (empty: Line) =>
      (own && page.indexOf(own) > page.indexOf(empty)) ||
      (!isNextItem && empty.depth >= Math.max(depth, indent));
    const due = waiting.filter(isDue);
    waiting = waiting.filter((empty) => !due.includes(empty));
    if (own) waiting.push(...emptyBelow(page, own));
    return [...due, line];
  });
  return [...placed, ...waiting];
}

/**
 * Which number a list goes on with. What stands between two items divides their list in the text, and what is indented does so
 * only there: "2. Look in" below an indented note is the next one by itself.
 */
function withNumber(block: PageBlock, read: PageBlock | undefined, above: PageBlock[]): PageBlock {
  const number = startOf(read);
  if (block.type !== "numberedListItem" || !number || above.every(({ type }) => type !== block.type))
    return block;
  const { start, ...props } = block.props;
  return { ...block, props: above.at(-1)?.type === block.type ? props : { ...block.props, start: number } };
}

function documentOf(lines: PlacedLine[]): PageDocument {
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

/**
 * The blocks of a page whose text is written anew. Both texts are read, and what is the same in both stays as it is: a text
 * can't tell all that blocks hold.
 */
export function keptBlocks(
  document: PageDocument,
  oldText: PageBlock[],
  newText: PageBlock[],
  mentions?: KnownMention[],
): PageDocument {
  const withMentions = mentionsOf(document, mentions);
  const [old, next] = [linesOf(oldText.map(withMentions)), linesOf(newText.map(withMentions))];
  const lines = linesOf(document);
  // On an empty page, that is where the words go.
  const isBlank = lines.every(({ isEmpty }) => isEmpty);
  const page = isBlank ? lines.map((line) => ({ ...line, isEmpty: false })) : lines;
  const known = knownLines(page, old, next);
  const indented = indentedLines(page, known);
  return documentOf(withEmptyLines(page, indented));
}
