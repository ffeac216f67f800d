// For most texts the parser takes some microseconds a character, but for others a time that grows with the square of
// their length, or worse. Within these limits no piece of a text takes much more than a second.

const MAX_CHARS = 60_000;
/** The most for a paragraph, an item of a list or a row of a table. The squares of several are added up. */
const MAX_BLOCK_CHARS = 12_000;
/** The end of each quote, list or note takes longer the more was read before. Real texts have some hundreds of lines. */
const MAX_CONTAINERS = 700;
const CONTAINERS = /^[ \t]*(?:>|[-+*]|\d+[.)]|\[\^)/gm;
/** Those of a table with 3,000 rows below its head. */
const MAX_LINES = 3002;
/** Every row is filled up to the width of the table's head. */
export const MAX_TABLE_CELLS = 20_000;
/** Each is compared with the others of its paragraph. */
const MAX_MARKS = 2000;
const MARKS = /[*_~[\]<]/g;
/** Each is compared with all that follows it, as long as its end isn't found. */
const MAX_OPENINGS = 300;
const OPENINGS = /<[!?]|\\`/g;
/** A line that opens a hundred quotes or lists, one in another. */
const DEEP_NESTING = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){100}/m;

/** Those between the paragraphs of a quote are blank but for its mark. */
const BLANK_LINES = /\n(?:(?: {0,3}>[ \t>]*|[ \t]*)\n)+/;
/** Only these begin an item wherever they stand; with another number, the line may go on with a paragraph. */
const ITEMS = /\n(?= {0,3}(?:[-+*]|1[.)])[ \t]+\S)/;
/** Its table may stand in a quote. */
const DELIMITER_ROW = /^[\s>]*[|:-][\s|:-]*$/;
/** Below any other line there is no table, but a paragraph. */
const EXACT_DELIMITER_ROW = /^\|?[ \t]*:?-+:?[ \t]*(?:\|[ \t]*:?-+:?[ \t]*)*(?:\|[ \t]*)?$/;

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;
/** 0 for any line but the one below a table's head. */
export const columnsOf = (line: string) =>
  line.includes("|") && DELIMITER_ROW.test(line) ? count(line, /-+/g) : 0;

/** Nothing but a table, so that marks can only be compared within a cell. */
function isTable([head = "", delimiters = "", ...rows]: string[]): boolean {
  const bars = head.trimEnd().replace(/\\[\\|]|\|$/g, "");
  const isHead = EXACT_DELIMITER_ROW.test(delimiters) && count(bars, /\|/g) === columnsOf(delimiters);
  return isHead && [head, ...rows].every((row) => row.startsWith("|"));
}

const blockCells = (lines: string[]): number =>
  lines.reduce((most, line, index) => Math.max(most, columnsOf(line) * (lines.length - index)), 0);

/** Those of all tables in a text, at most. */
export const tableCells = (text: string): number =>
  text.split(BLANK_LINES).reduce((cells, block) => cells + blockCells(block.split("\n")), 0);

/** Whether a text would hold the window for long if it were parsed. */
export function isTooCostly(text: string): boolean {
  if (text.length > MAX_CHARS || DEEP_NESTING.test(text)) return true;
  if (text.length > MAX_BLOCK_CHARS && count(text, CONTAINERS) > MAX_CONTAINERS) return true;
  if (count(text.trim(), /\n/g) >= MAX_LINES || tableCells(text.trim()) > MAX_TABLE_CELLS) return true;
  let squares = 0;
  for (const block of text.trim().split(BLANK_LINES)) {
    const lines = block.split("\n");
    const rows = isTable(lines) && lines;
    if (!rows && (count(block, MARKS) > MAX_MARKS || count(block, OPENINGS) > MAX_OPENINGS)) return true;
    for (const { length } of rows || block.split(ITEMS)) squares += length ** 2;
  }
  return squares > MAX_BLOCK_CHARS ** 2;
}
