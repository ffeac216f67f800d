import type { InlineItem, TableContent } from "@shared/content/page-document";

type Rows = TableContent["rows"];
type Cell = Rows[number]["cells"][number];

const wordsOf = (cell: Cell) => (Array.isArray(cell) ? cell : cell.content);

/** The words in each column of each row, or null unless the cells, with all that they span, fill a rectangle. */
function spannedGrid(rows: Rows): InlineItem[][][] | null {
  const grid = rows.map(() => new Map<number, InlineItem[]>());
  const fits = rows.every(({ cells }, row) =>
    cells.every((cell) => {
      const { colspan = 1, rowspan = 1 } = Array.isArray(cell) ? {} : cell.props;
      let start = 0;
      while (grid[row]?.has(start)) start++;
      const columns = Array.from({ length: colspan }, (_, offset) => start + offset);
      const spanned = grid.slice(row, row + rowspan);
      const isFree =
        spanned.length === rowspan && !spanned.some((line) => columns.some((at) => line.has(at)));
      for (const line of spanned) for (const column of columns) line.set(column, []);
      grid[row]?.set(start, wordsOf(cell));
      return isFree;
    }),
  );
  if (!fits || new Set(grid.map(({ size }) => size)).size > 1) return null;
  return grid.map((line) => Array.from({ length: line.size }, (_, column) => line.get(column) ?? []));
}

/** The words in each column of each row. Those of a cell that spans several places stand in the first one. */
export const tableGrid = ({ rows }: TableContent): InlineItem[][][] =>
  spannedGrid(rows) ?? rows.map(({ cells }) => cells.map(wordsOf));

/** The editor opens rectangles only. In any other table each cell gets one place, and short rows are filled up. */
export function rectangular(table: TableContent): TableContent {
  if (spannedGrid(table.rows)) return table;
  const width = Math.max(...table.rows.map(({ cells }) => cells.length));
  const rows = table.rows.map(({ cells }) => ({
    cells: Array.from({ length: width }, (_, column): Cell => {
      const cell = cells[column] ?? [];
      return Array.isArray(cell) ? cell : { ...cell, props: { ...cell.props, colspan: 1, rowspan: 1 } };
    }),
  }));
  return { ...table, rows };
}
