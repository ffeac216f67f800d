// For most texts the parser takes some microseconds a character, but for others a time that grows with the square of
// their length, or worse. Within these limits no piece of a text takes much more than a second.

const MAX_CHARS = 12_000;
/** A table can't be cut, but is parsed line by line. */
const MAX_TABLE_CHARS = 60_000;
const MAX_TABLE_LINE_CHARS = 500;
/** Those of a table with 3,000 rows below its head. */
const MAX_LINES = 3002;
/** Every row is filled up to the width of the table's head. */
export const MAX_TABLE_CELLS = 20_000;
/** Each is compared with the others of its paragraph. */
const MAX_MARKS = 2000;
const MARKS = /[*_~[\]<]/g;
/** A line that opens a hundred quotes or lists, one in another. */
const DEEP_NESTING = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){100}/m;

const BLANK_LINES = /\n(?:[ \t]*\n)+/;
/** Its table may stand in a quote. */
const DELIMITER_ROW = /^[\s>]*[|:-][\s|:-]*$/;

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;
/** 0 for any line but the one below a table's head. */
export const columnsOf = (line: string) =>
  line.includes("|") && DELIMITER_ROW.test(line) ? count(line, /-+/g) : 0;

/** Nothing but a table, so that marks can only be compared within a cell. */
function isTable([head = "", delimiters = "", ...rows]: string[]): boolean {
  const bars = head
    .trimEnd()
    .replace(/\\[\\|]/g, "")
    .replace(/\|$/, "");
  return count(bars, /\|/g) === columnsOf(delimiters) && [head, ...rows].every((row) => row.startsWith("|"));
}

const blockCells = (lines: string[]): number =>
  lines.reduce((most, line, index) => Math.max(most, columnsOf(line) * (lines.length - index)), 0);

/** Those of all tables in a text, at most. */
export const tableCells = (text: string): number =>
  text.split(BLANK_LINES).reduce((cells, block) => cells + blockCells(block.split("\n")), 0);

const isLongTable = (text: string): boolean => {
  const lines = text.trim().split("\n");
  const areShort = lines.every(({ length }) => length <= MAX_TABLE_LINE_CHARS);
  return text.length <= MAX_TABLE_CHARS && areShort && isTable(lines);
};

/** Whether a text would hold the window for long if it were parsed. */
export function isTooCostly(text: string): boolean {
  if ((text.length > MAX_CHARS && !isLongTable(text)) || DEEP_NESTING.test(text)) return true;
  if (tableCells(text.trim()) > MAX_TABLE_CELLS) return true;
  for (const block of text.trim().split(BLANK_LINES)) {
    const lines = block.split("\n");
    if (lines.length > MAX_LINES) return true;
    if (count(block, MARKS) > MAX_MARKS && !isTable(lines)) return true;
  }
  return false;
}
