import type { InlineItem, TableContent } from "@shared/content/page-document";
import { canonicalChange } from "@shared/util/canonical";
import { type Cell, COVERED, gridOf, linePart } from "../blocks/kept-block";
import { matches } from "../matching-parts";
import { type Part, partOf } from "../parts";
import { type Entry, joinedList } from "./joined-list";
import { joinedWords } from "./joined-words";
import { isSame, mergedProps, mergedValue } from "./merged-value";
import { sharedKeys } from "./shared-keys";

/** A row, or a column, which is known by the cell at its top. */
interface Line extends Entry {
  part: Part;
  cells: Cell[];
}

interface Version {
  rows: Line[];
  columns: Line[];
}

const EMPTY: Cell = { type: "tableCell", props: {}, content: [] };

function lineOf(cells: Cell[], name: string): Line {
  const parts = cells.map((cell) => linePart(cell.content));
  const words = new Set(parts.flatMap((part) => Array.from(part.words)));
  const version = canonicalChange(cells.map(({ content }) => content));
  const part = { ...partOf(parts.map(({ text }) => text).join(" ")), words };
  return { key: name, version, depth: 0, part, cells };
}

/** They have no ids. The same ones have the same words, or most of them, or stand between the same others. */
function withKeys(old: Line[], next: Line[]): Line[] {
  const before = matches(
    old.map(({ part }) => part),
    next.map(({ part }) => part),
  );
  return next.map((line) => {
    const was = old.find(({ part }) => part === before.get(line.part));
    return was ? { ...line, key: was.key } : line;
  });
}

function versionOf(table: TableContent, name: string): Version {
  const grid = gridOf(table);
  const width = Math.max(...grid.map((row) => row.length));
  return {
    rows: grid.map((cells, place) => lineOf(cells, `${name} ${place}`)),
    columns: Array.from({ length: width }, (_, place) =>
      lineOf([grid[0]?.[place] ?? EMPTY], `${name} ${place}`),
    ),
  };
}

const cellOf = ({ rows, columns }: Version, row: string, column: string): Cell | undefined =>
  rows.find(({ key }) => key === row)?.cells[columns.findIndex(({ key }) => key === column)];

/** A row says something new only in a column that was there: a new column doesn't change it. */
function nextOf(table: TableContent, name: string, old: Version): Version {
  const { rows, columns } = versionOf(table, name);
  const next = { rows: withKeys(old.rows, rows), columns: withKeys(old.columns, columns) };
  const shared = next.columns.filter(({ key }) => old.columns.some((column) => column.key === key));
  const saidIn = (version: Version, row: string) =>
    shared.map(({ key }) => cellOf(version, row, key)?.content ?? []);
  const isKept = ({ key }: Line) => isSame(saidIn(old, key), saidIn(next, key));
  const withOldVersion = (row: Line) => ({
    ...row,
    version: (isKept(row) && old.rows.find(({ key }) => key === row.key)?.version) || row.version,
  });
  return { ...next, rows: next.rows.map(withOldVersion) };
}

function withShared(old: Line[], own: Line[], newer: Line[]): Line[] {
  const shared = sharedKeys(old, own, newer);
  return own.map((line) => ({ ...line, key: shared.get(line.key) ?? line.key }));
}

/** A cell with the changes of both, or the user's and the other one. */
function joinedCell(old = EMPTY, own = old, newer = old): Cell[] {
  const props = mergedProps(old.props, own.props, newer.props);
  const contents = [old.content, own.content, newer.content] as const;
  const content = mergedValue<InlineItem[] | undefined>(...contents, () => joinedWords(...contents));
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
  const theirs = nextOf(newer, "newer", was);
  const drafted = nextOf(own, "own", was);
  const mine = {
    rows: withShared(was.rows, drafted.rows, theirs.rows),
    columns: withShared(was.columns, drafted.columns, theirs.columns),
  };
  const rows = joinedList(was.rows, mine.rows, theirs.rows);
  const columns = joinedList(was.columns, mine.columns, theirs.columns);
  const cells = rows.map((row) =>
    columns.map((column) => [was, mine, theirs].map((version) => cellOf(version, row, column))),
  );

  // Cells stay merged while each row and column has its place, and nothing is written where one goes on.
  const keysOf = (lines: Line[]) => lines.map(({ key }) => key);
  const isMerged =
    isSame([rows, columns], [keysOf(theirs.rows), keysOf(theirs.columns)]) &&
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

  const widthsOf = ({ columnWidths }: TableContent, version: Version) =>
    Object.fromEntries(version.columns.map(({ key }, place) => [key, columnWidths[place] ?? null]));
  const widths = mergedProps<Record<string, number | null>>(
    widthsOf(old, was),
    widthsOf(own, mine),
    widthsOf(newer, theirs),
  );
  return {
    ...mergedProps(old, own, newer),
    columnWidths: columns.map((column) => widths[column] ?? null),
    rows: joinedRows,
  };
}
