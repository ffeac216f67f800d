import { joinTexts } from "@shared/content/join-texts";
import {
  blockProps,
  type InlineItem,
  type PageBlock,
  type TableContent,
} from "@shared/content/page-document";
import { blockInline, inlineText } from "@shared/content/reference-blocks";
import { referenceURL } from "@shared/content/workspace-references";
import { commonPlaces, matches, partOf, wordsOf } from "./matching-parts";

/** As the editor writes it. */
export const writtenItem = (item: InlineItem): string =>
  item.type === "reference" ? `${item.props.label} (${referenceURL(item.props)})` : inlineText(item);
export const writtenItems = (items: InlineItem[]) => items.map(writtenItem).join("");

type Cell = Exclude<TableContent["rows"][number]["cells"][number], InlineItem[]>;

export const cellsOf = ({ cells }: TableContent["rows"][number]): Cell[] =>
  cells.map((cell) => (Array.isArray(cell) ? { type: "tableCell", props: {}, content: cell } : cell));

/** The new words, with the colours and lines that only blocks can hold. A word that takes another's place has its look. */
function keptItems(old: InlineItem[], next: InlineItem[]): InlineItem[] {
  const piecesOf = (items: InlineItem[]) =>
    items.flatMap((item): InlineItem | InlineItem[] =>
      item.type === "text" ? wordsOf(item.text).map((text) => ({ ...item, text })) : item,
    );
  const [before, now] = [piecesOf(old), piecesOf(next)];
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

/** Rows and cells, as they are compared. */
const rowsOf = ({ rows }: TableContent) =>
  rows.map((row) => {
    const cells = cellsOf(row).map((cell, column) => ({
      ...partOf(writtenItems(cell.content)),
      cell,
      column,
    }));
    return { ...partOf(cells.map(({ text }) => text).join(" ")), cells };
  });

/** The new table, with the widths and looks of its columns, and with all that its cells had. */
function keptTable(old: TableContent, next: TableContent): TableContent {
  const [before, now] = [rowsOf(old), rowsOf(next)];
  const rows = matches(before, now);
  const heads = matches(before[0]?.cells ?? [], now[0]?.cells ?? []);
  const columns = now[0]?.cells.map((head) => heads.get(head)?.column ?? -1) ?? [];

  const keptRows = now.map((row) => {
    const own = rows.get(row);
    const cells = row.cells.map(({ cell, column }): Cell => {
      const was = (own ?? before.at(-1))?.cells[columns[column] ?? -1]?.cell;
      const { colspan, rowspan, ...look } = was?.props ?? {};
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
  if (kept.type !== "table") return { ...kept, content: keptItems(blockInline(old), kept.content) };
  return old.type === "table" ? { ...kept, content: keptTable(old.content, kept.content) } : kept;
}
