import type { InlineItem, TableContent } from "@shared/content/page-document";
import { partOf } from "@shared/matching/parts";
import { type Cell, COVERED, rowsOf } from "../blocks/kept-block";
import { joinedLines, type Line, linesOf } from "./joined-lines";
import { joinedText } from "./joined-text";
import { joinedWords } from "./joined-words";
import { isSame, mergedProps, mergedValue } from "./merged-value";

interface Version {
  rows: Line[];
  /** Each is known by the cell at its top. */
  columns: Line[];
  cellOf(row: string, column: string): Cell | undefined;
}

function versionOf(table: TableContent, name: string, old?: Version): Version {
  const parts = rowsOf(table);
  const width = Math.max(...parts.map(({ cells }) => cells.length));
  const heads = Array.from({ length: width }, (_, place) => parts[0]?.cells[place] ?? partOf(""));
  const [rows, columns] = [linesOf(parts, name, old?.rows), linesOf(heads, name, old?.columns)];
  const placeOf = (lines: Line[], key: string) => lines.findIndex((line) => line.key === key);
  const cellOf = (row: string, column: string) =>
    parts[placeOf(rows, row)]?.cells[placeOf(columns, column)]?.cell;
  // A new column doesn't make another row of each.
  const isKept = ({ key }: Line) =>
    columns.every((column) => {
      const was = old?.cellOf(key, column.key);
      return !was || isSame(was.content, cellOf(key, column.key)?.content);
    });
  for (const row of rows) {
    const was = old?.rows.find(({ key }) => key === row.key);
    if (was && isKept(row)) row.version = was.version;
  }
  return { rows, columns, cellOf };
}

const EMPTY: Cell = { type: "tableCell", props: {}, content: [] };

/** A cell with the changes of both, or the user's and the other one. */
function joinedCell(old = EMPTY, own = old, newer = old): Cell[] {
  const props = mergedProps(old.props, own.props, newer.props);
  const contents: [InlineItem[], InlineItem[], InlineItem[]] = [old.content, own.content, newer.content];
  const content = mergedValue<InlineItem[] | undefined>(...contents, () => joinedText(contents, joinedWords));
  return (content ? [content] : [newer.content, own.content]).map((words) => ({
    type: "tableCell",
    props,
    content: words,
  }));
}

const divided = ({ props: { colspan, rowspan, ...props }, ...cell }: Cell): Cell => ({ ...cell, props });

/** A table that two have changed: its rows and its columns are joined as lists, and then each cell for itself. */
export function joinedTable(old: TableContent, own: TableContent, newer: TableContent): TableContent {
  const was = versionOf(old, "old");
  const [mine, theirs] = [versionOf(own, "own", was), versionOf(newer, "newer", was)];
  const rows = joinedLines(was.rows, mine.rows, theirs.rows);
  const columns = joinedLines(was.columns, mine.columns, theirs.columns);
  const cells = rows.map((row) =>
    columns.map((column) => [was, mine, theirs].map(({ cellOf }) => cellOf(row, column))),
  );

  // Cells stay merged while each row and column has its place, and nothing is written where one goes on.
  const isMerged =
    isSame(
      [rows, columns],
      [theirs.rows, theirs.columns].map((lines) => lines.map(({ key }) => key)),
    ) &&
    cells
      .flat()
      .every(([before, next, other]) => other !== COVERED || isSame(before?.content, next?.content));
  const joinedRows = cells.flatMap((row) => {
    const versions = row
      .filter(([, , other]) => !isMerged || other !== COVERED)
      .map((each) => joinedCell(...(isMerged ? each : each.map((cell) => cell && divided(cell)))));
    // Where a cell can't have the changes of both, both rows stand there.
    const count = Math.max(...versions.map(({ length }) => length));
    return Array.from({ length: count }, (_, n) => ({
      cells: versions.map(([first = EMPTY, other = first]) => (n === 0 ? first : other)),
    }));
  });

  const widths = [old, own, newer].map(({ columnWidths }, n) => {
    const lines = [was, mine, theirs][n]?.columns ?? [];
    return Object.fromEntries(lines.map(({ key }, place) => [key, columnWidths[place] ?? null]));
  });
  const joinedWidths = mergedProps(widths[0] ?? {}, widths[1] ?? {}, widths[2] ?? {});
  const columnWidths = columns.map((column) => joinedWidths[column] ?? null);
  return { ...mergedProps(old, own, newer), columnWidths, rows: joinedRows };
}
