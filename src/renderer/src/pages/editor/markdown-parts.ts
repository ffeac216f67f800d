import { columnsOf, isTooCostly, MAX_TABLE_CELLS } from "@renderer/markdown/parse-cost";
import { MAX_TABLE_COLUMNS, MAX_TABLE_ROWS } from "@shared/content/page-document";
import { joinedLines, type LineEnd } from "./joined-lines";

// The editor's own reader of Markdown has limits of its own beyond which it takes minutes.

/** Outside of a table it tries every way to divide a row that has no last bar. */
const OPEN_ROW = /^(?:[^|\n]*\|){12}.*[^|\s][ \t]*$/m;
/** For each it looks through the rest of the paragraph. */
const CODE_MARKS = /[`<]/g;
const MAX_CODE_MARKS = 2000;
const LONG_GAP = /[ \t]{1000}/;
/** Markup is let through, and such a cell would make its table as wide or as high. */
const HUGE_CELL = /(?:col|row)span\W*\d{3}/i;

/** Each is read by itself, however long their list is. */
const ITEMS = /^(?=[ \t]*(?:[-+*]|\d+[.)])[ \t])/m;
const FENCE = /^ {0,3}(`{3,}|~{3,})/;

interface MarkdownPart {
  lines: string[];
  /** To be shown as it was written. */
  plain: boolean;
}

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;
const cellsOf = (row: string) => count(row.trim().slice(1, -1), /\|/g) + 1;

/** The cells of a block's tables, at most; Infinity when one has more rows or columns than a page can hold. */
function tableCells(lines: string[]): number {
  return lines.reduce((cells, line, index) => {
    if (columnsOf(line) === 0) return cells;
    const columns = Math.max(columnsOf(line), cellsOf(lines[index - 1] ?? ""));
    const rows = lines.length - index;
    const isTooLarge = columns > MAX_TABLE_COLUMNS || rows > MAX_TABLE_ROWS;
    return isTooLarge ? Number.POSITIVE_INFINITY : Math.max(cells, columns * rows);
  }, 0);
}

function staysPlain(lines: string[]): boolean {
  const text = lines.join("\n");
  const isTable = columnsOf(lines[1] ?? "") > 0 && lines.every((line) => line.includes("|"));
  return (
    (!isTable && OPEN_ROW.test(text)) ||
    LONG_GAP.test(text) ||
    HUGE_CELL.test(text) ||
    text.split(ITEMS).some((item) => isTooCostly(item) || count(item, CODE_MARKS) > MAX_CODE_MARKS)
  );
}

/** Cuts a page only around what the editor can't read in good time, or can't hold. */
export function markdownParts(body: string, lineEnd: LineEnd): MarkdownPart[] {
  const parts: MarkdownPart[] = [];
  let block: string[] = [];
  let fence: string | undefined;
  let cells = 0;

  function add(lines: string[], plain = false) {
    const last = parts.at(-1);
    if (last && !last.plain && !plain) last.lines.push(...lines);
    else parts.push({ lines, plain });
  }
  function endBlock() {
    const ownCells = tableCells(block);
    const readable = joinedLines(block, lineEnd);
    const plain = cells + ownCells > MAX_TABLE_CELLS || staysPlain(readable);
    if (!plain) cells += ownCells;
    if (block.length > 0) add(plain ? block : readable, plain);
    block = [];
  }

  for (const line of body.split(/\r?\n/)) {
    const marker = FENCE.exec(line)?.[1];
    if (fence) {
      add([line]);
      if (marker?.startsWith(fence) && line.trim() === marker) fence = undefined;
    } else if (marker || line.trim() === "") {
      endBlock();
      add([line]);
      fence = marker;
    } else {
      block.push(line);
    }
  }
  endBlock();
  return parts;
}
