import { joinTexts } from "@shared/content/join-texts";
import {
  blockProps,
  type InlineItem,
  type PageBlock,
  type TableContent,
} from "@shared/content/page-document";
import { blockInline, inlineText } from "@shared/content/reference-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import { referenceText } from "@shared/markdown/written-text";
import { matches } from "@shared/matching/matches";
import { type Part, partOf, wordsOf } from "@shared/matching/parts";
import { commonPlaces } from "@shared/util/common-places";

/** As the editor writes it. */
export const writtenItem = (item: InlineItem): string =>
  item.type === "reference" ? referenceText(item.props) : inlineText(item);
const writtenItems = (items: InlineItem[]) => items.map(writtenItem).join("");

/** Of an item that was read as a plain line, and of many a title. */
export const NUMBER = /^\d{1,9}\.\s/;

/** The addresses of its mentions may be left out, and its number grows with what stands above, so both are none of its words. */
export const linePart = (items: InlineItem[], type = ""): Part => ({
  ...partOf(writtenItems(items), type),
  words: partOf(items.map(inlineText).join("").replace(NUMBER, "")).words,
});

export type Cell = Exclude<TableContent["rows"][number]["cells"][number], InlineItem[]>;

export const cellsOf = ({ cells }: TableContent["rows"][number]): Cell[] =>
  cells.map((cell) => (Array.isArray(cell) ? { type: "tableCell", props: {}, content: cell } : cell));

export const withCells = (table: TableContent, change: (cell: Cell) => Cell): TableContent => ({
  ...table,
  rows: table.rows.map((row) => ({ cells: cellsOf(row).map(change) })),
});

/** Each word and each sign between words for itself. */
export const wordItems = (items: InlineItem[]) =>
  items.flatMap((item): InlineItem | InlineItem[] =>
    item.type === "text" ? wordsOf(item.text).map((text) => ({ ...item, text })) : item,
  );

/** A line's words as they stand there without the addresses of these mentions. */
const withoutAddresses = (items: InlineItem[], mentions: string[]) =>
  JSON.stringify(
    joinTexts(
      items.map((item) => {
        if (item.type !== "text" && !mentions.includes(writtenItem(item))) return item;
        return textItem(inlineText(item).replace(/\s+/g, ""), item.type === "text" ? item.styles : {});
      }),
    ),
  );

/** Where the name of a mention stands among other words. One without a name has left the blanks around it. */
function placeOf(mention: InlineItem, pieces: InlineItem[]): number {
  const name = wordsOf(inlineText(mention));
  const words = pieces.map((item) => (item.type === "text" ? item.text : ""));
  if (name.length === 0)
    return words.findIndex((word, at) => at > 0 && word === " " && words[at - 1] === " ");
  return words.findIndex((_, at) => name.every((word, n) => words[at + n] === word));
}

/**
 * The new words, with the colours and lines that only blocks can hold. A word that takes another's place has its look. `read`
 * is what the old text told of the old words.
 */
function keptItems(old: InlineItem[], next: InlineItem[], read = old): InlineItem[] {
  const [before, now] = [wordItems(old), wordItems(next)];
  // Mentions may come back without their addresses. Then, a name stands for its mention.
  const written = now.map(writtenItem);
  const lost = before.filter((item) => item.type === "reference" && !written.includes(writtenItem(item)));
  const addresses = lost.map(writtenItem);
  if (lost.length > 0 && withoutAddresses(read, addresses) === withoutAddresses(next, addresses)) return old;
  for (const mention of lost) {
    const place = placeOf(mention, now);
    if (place >= 0) now.splice(place, wordsOf(inlineText(mention)).length, mention);
  }
  const common = commonPlaces(before.map(writtenItem), now.map(writtenItem));
  const staying = new Set(common.map(([from]) => from));
  const places = new Map(common.map(([from, to]) => [to, from]));
  let place = 0;
  const kept = now.map((item, index): InlineItem => {
    const from = places.get(index) ?? (staying.has(place) ? -1 : place);
    if (from >= 0) place = from + 1;
    const was = before[from];
    if (was?.type === "reference" && places.has(index)) return was;
    if (was?.type !== "text" || item.type !== "text") return item;
    const { underline, textColor, backgroundColor } = was.styles;
    return { ...item, styles: { ...item.styles, underline, textColor, backgroundColor } };
  });
  return joinTexts(kept);
}

/** Where a merged cell goes on. */
export const COVERED: Cell = { type: "tableCell", props: {}, content: [] };

/** A text has a cell for each place that a merged one takes. */
function gridOf({ rows }: TableContent): Cell[][] {
  const grid: Cell[][] = rows.map(() => []);
  for (const [place, row] of rows.entries()) {
    const line = grid[place] ?? [];
    for (const cell of cellsOf(row)) {
      const { colspan = 1, rowspan = 1 } = cell.props;
      const start = [...line, undefined].indexOf(undefined);
      for (const covered of grid.slice(place, place + rowspan))
        for (let column = start; column < start + colspan; column++) covered[column] = COVERED;
      line[start] = cell;
    }
  }
  return grid.map((line) => Array.from(line, (cell) => cell ?? COVERED));
}

/** Rows and cells, as they are compared. */
export const rowsOf = (table: TableContent) =>
  gridOf(table).map((line) => {
    const cells = line.map((cell, column) => ({
      ...linePart(cell.content),
      cell,
      column,
    }));
    const words = new Set(cells.flatMap((cell) => Array.from(cell.words)));
    return { ...partOf(cells.map(({ text }) => text).join(" ")), words, cells };
  });

/** The new table, with the widths and looks of its columns, and with all that its cells had. */
function keptTable(old: TableContent, next: TableContent): TableContent {
  const [before, now] = [rowsOf(old), rowsOf(next)];
  const rows = matches(before, now);
  const heads = matches(before[0]?.cells ?? [], now[0]?.cells ?? []);
  const columns = now[0]?.cells.map((head) => heads.get(head)?.column ?? -1) ?? [];

  // Cells stay merged while each row and column has its place, and nothing is written where one goes on.
  const isMerged =
    now.length === before.length &&
    now.every((row, place) => {
      const own = before[place];
      const isKept = ({ cell, column }: (typeof row.cells)[number]) =>
        columns[column] === column && (own?.cells[column]?.cell !== COVERED || cell.content.length === 0);
      return rows.get(row) === own && row.cells.length === own?.cells.length && row.cells.every(isKept);
    });

  const keptRows = now.map((row) => {
    const own = rows.get(row);
    const cells = row.cells.flatMap(({ cell, column }): Cell | Cell[] => {
      const was = (own ?? before.at(-1))?.cells[columns[column] ?? -1]?.cell;
      if (isMerged && was === COVERED) return [];
      const { colspan, rowspan, ...divided } = was?.props ?? {};
      const { textColor, backgroundColor, ...alignment } = divided;
      const ownLook = own ? divided : alignment;
      const look = isMerged && was ? was.props : ownLook;
      // Without a word about it, the cells of a text stand on the left.
      const props = cell.props.textAlignment === "left" ? look : { ...look, ...cell.props };
      return { ...cell, props, content: own && was ? keptItems(was.content, cell.content) : cell.content };
    });
    return { cells };
  });
  const columnWidths = columns.map((column) => old.columnWidths[column] ?? null);
  return { ...old, ...next, columnWidths, rows: keptRows };
}

/** A block that takes another's place, with the other's id and all that a text doesn't tell. `read` is the other's text. */
export function keptBlock(old: PageBlock, read: PageBlock, next: PageBlock): PageBlock {
  const isUntold = ([key]: [string, unknown]) =>
    key in blockProps[next.type].shape && Reflect.get(read.props, key) === Reflect.get(next.props, key);
  const props = { ...next.props, ...Object.fromEntries(Object.entries(old.props).filter(isUntold)) };
  const kept = { ...next, id: old.id, props } as PageBlock;
  if (kept.type !== "table")
    return { ...kept, content: keptItems(blockInline(old), kept.content, blockInline(read)) };
  return old.type === "table" ? { ...kept, content: keptTable(old.content, kept.content) } : kept;
}
