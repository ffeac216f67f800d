import { randomUUID } from "node:crypto";
import { joinTexts } from "@shared/content/join-texts";
import {
  blockProps,
  type InlineItem,
  type PageBlock,
  type PageDocument,
  type TableContent,
} from "@shared/content/page-document";
import { blockInline, flattenBlocks, inlineText } from "@shared/content/reference-blocks";
import { referenceURL } from "@shared/content/workspace-references";
import { canonicalChange } from "@shared/util/canonical";
import { commonPlaces, matches, type Part, partOf, wordsOf } from "./matching-parts";

/** A block without those below it. */
interface Line extends Part {
  depth: number;
  block: PageBlock;
}

/** As the editor writes it. */
const writtenItem = (item: InlineItem): string =>
  item.type === "reference" ? `${item.props.label} (${referenceURL(item.props)})` : inlineText(item);
const writtenItems = (items: InlineItem[]) => items.map(writtenItem).join("");

const linesOf = (blocks: PageBlock[], depth = 0): Line[] =>
  blocks.flatMap((block) => [
    { ...partOf(writtenItems(blockInline(block)), block.type), depth, block: { ...block, children: [] } },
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

type Cell = Exclude<TableContent["rows"][number]["cells"][number], InlineItem[]>;

const cellsOf = ({ cells }: TableContent["rows"][number]): Cell[] =>
  cells.map((cell) => (Array.isArray(cell) ? { type: "tableCell", props: {}, content: cell } : cell));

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

/** The new words, with the colours and lines that only blocks can hold where they were there before. */
function keptItems(old: InlineItem[], next: InlineItem[]): InlineItem[] {
  const piecesOf = (items: InlineItem[]) =>
    items.flatMap((item): InlineItem | InlineItem[] =>
      item.type === "text" ? wordsOf(item.text).map((text) => ({ ...item, text })) : item,
    );
  const [before, now] = [piecesOf(old), piecesOf(next)];
  for (const [from, to] of commonPlaces(before.map(writtenItem), now.map(writtenItem))) {
    const [was, is] = [before[from], now[to]];
    if (was?.type === "reference") now[to] = was;
    if (was?.type !== "text" || is?.type !== "text") continue;
    const { underline, textColor, backgroundColor } = was.styles;
    now[to] = { ...is, styles: { ...is.styles, underline, textColor, backgroundColor } };
  }
  return joinTexts(now);
}

/** The new table, with the widths and looks of its columns, and all that its cells had. */
function keptTable(old: TableContent, next: TableContent): TableContent {
  const rowsOf = ({ rows }: TableContent) =>
    rows.map(cellsOf).map((cells) => ({
      ...partOf(cells.map(({ content }) => writtenItems(content)).join("|")),
      cells: cells.map((cell, column) => ({ ...partOf(writtenItems(cell.content)), cell, column })),
    }));
  const [before, now] = [rowsOf(old), rowsOf(next)];
  const rows = matches(before, now);
  const heads = matches(before[0]?.cells ?? [], now[0]?.cells ?? []);
  const columns = now[0]?.cells.map((head) => heads.get(head)?.column ?? -1) ?? [];
  return {
    ...old,
    ...next,
    columnWidths: columns.map((column) => old.columnWidths[column] ?? null),
    rows: now.map((row) => ({
      cells: row.cells.map(({ cell, column }) => {
        const place = columns[column] ?? -1;
        const was = rows.get(row)?.cells[place]?.cell;
        const { textAlignment, ...colors } = (was ?? before.at(-1)?.cells[place]?.cell)?.props ?? {};
        const isAligned = cell.props.textAlignment !== "left";
        const props = { ...colors, textAlignment: isAligned ? cell.props.textAlignment : textAlignment };
        const { colspan, rowspan, ...look } = props;
        return { ...cell, props: look, content: keptItems(was?.content ?? [], cell.content) };
      }),
    })),
  };
}

/** A block that takes another's place, with the other's id and what its text doesn't tell. `read` is the other as it was read. */
function keptBlock(old: PageBlock, read: PageBlock, next: PageBlock): PageBlock {
  const kept = Object.entries(old.props).filter(
    ([key]) =>
      key in blockProps[next.type].shape && Reflect.get(read.props, key) === Reflect.get(next.props, key),
  );
  const content =
    old.type === "table" && next.type === "table"
      ? keptTable(old.content, next.content)
      : next.type === "table"
        ? next.content
        : keptItems(blockInline(old), next.content);
  return { ...next, id: old.id, props: { ...next.props, ...Object.fromEntries(kept) }, content } as PageBlock;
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
  const stored = matches(written, old, written.length === old.length);
  const earlier = matches(old, next);

  const kept: Pick<Line, "depth" | "block">[] = [];
  let waiting = emptyBelow();
  let indent = 0;
  for (const line of next) {
    const read = earlier.get(line);
    const own = read && stored.get(read);
    // Nor does it tell how far most blocks are indented.
    if (own) indent = own.depth - read.depth;
    const depth = Math.max(0, line.depth + indent);
    // What goes on with a list stands above the empty lines that followed it.
    const isNextItem = !own && line.type.endsWith("ListItem") && kept.at(-1)?.block.type === line.type;
    const isDue = (empty: Line) => !isNextItem && empty.depth >= depth;
    kept.push(...waiting.filter(isDue));
    waiting = waiting.filter((empty) => !isDue(empty));
    const isSame = canonicalChange(read?.block) === canonicalChange(line.block);
    // The editor writes some blocks as two.
    const words = line.text.replace(/^ .*/, "");
    if (read && !own && isSame && written.some(({ text }) => text.includes(words))) continue;
    const block = own && (isSame ? own.block : keptBlock(own.block, read.block, line.block));
    kept.push({ depth, block: block ?? { ...line.block, id: randomUUID() } });
    if (own) waiting.push(...emptyBelow(own));
  }
  return documentOf([...kept, ...waiting]);
}
