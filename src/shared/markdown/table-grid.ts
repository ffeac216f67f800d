import type { InlineItem, TableContent } from "@shared/content/page-document";

type Cell = TableContent["rows"][number]["cells"][number];

/** Whether the cells, with the rows and columns that they span, fill a rectangle. */
function isRectangle(rows: TableContent["rows"]): boolean {
  const taken = rows.map(() => new Set<number>());
  const fits = rows.every(({ cells }, row) =>
    cells.every((cell) => {
      const { colspan = 1, rowspan = 1 } = Array.isArray(cell) ? {} : cell.props;
      let start = 0;
      while (taken[row]?.has(start)) start++;
      const columns = Array.from({ length: colspan }, (_, offset) => start + offset);
      const spanned = taken.slice(row, row + rowspan);
      const isFree =
        spanned.length === rowspan && spanned.every((line) => !columns.some((at) => line.has(at)));
      for (const line of spanned) for (const column of columns) line.add(column);
      return isFree;
    }),
  );
  return fits && new Set(taken.map(({ size }) => size)).size === 1;
}

/** The editor opens rectangles only. In any other table each cell gets one place, and short rows are filled up. */
export function rectangular(table: TableContent): TableContent {
  if (isRectangle(table.rows)) return table;
  const width = Math.max(...table.rows.map(({ cells }) => cells.length));
  const rows = table.rows.map(({ cells }) => ({
    cells: Array.from({ length: width }, (_, column): Cell => {
      const cell = cells[column] ?? [];
      return Array.isArray(cell) ? cell : { ...cell, props: { ...cell.props, colspan: 1, rowspan: 1 } };
    }),
  }));
  return { ...table, rows };
}

/** What stands in each place of the table's rows. The places that a cell spans beside its first one are empty. */
export function tableGrid(table: TableContent): InlineItem[][][] {
  const { rows } = rectangular(table);
  const grid: InlineItem[][][] = rows.map(() => []);
  for (const [row, { cells }] of rows.entries()) {
    for (const cell of cells) {
      const own = grid[row] ?? [];
      const { colspan = 1, rowspan = 1 } = Array.isArray(cell) ? {} : cell.props;
      let start = 0;
      while (own[start]) start++;
      for (const line of grid.slice(row, row + rowspan))
        for (let column = start; column < start + colspan; column++) line[column] = [];
      own[start] = Array.isArray(cell) ? cell : cell.content;
    }
  }
  return grid;
}
