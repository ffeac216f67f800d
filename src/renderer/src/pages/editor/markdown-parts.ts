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

/** Each is read by itself, however long their list is. */
const ITEMS = /^(?=[ \t]*(?:[-+*]|\d+[.)])[ \t])/m;
const FENCE = /^ {0,3}(`{3,}|~{3,})/;

interface MarkdownPart {
  lines: string[];
  /** To be shown as it was written. */
  plain: boolean;
}

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;
const cellsOf = (row: string) => count(row.replaceAll("\\|", "").trim().slice(1, -1), /\|/g) + 1;

/** With the head of a table as wide as its widest row: the reader drops whatever reaches beyond it. */
function withWideHead(lines: string[]): string[] {
  const at = lines.findIndex((line) => columnsOf(line) > 0) - 1;
  const head = lines[at];
  if (head === undefined) return lines;
  const rows = lines.slice(at + 2);
  const end = rows.findIndex((row) => !row.includes("|"));
  const table = end < 0 ? rows : rows.slice(0, end);
  const missing = table.reduce((most, row) => Math.max(most, cellsOf(row)), 0) - cellsOf(head);
  if (missing <= 0) return lines;
  const open = head.trimEnd().replace(/(?<!\\)\|$/, "");
  return lines.with(at, open + " |".repeat(missing + 1));
}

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
    const lines = withWideHead(block);
    const ownCells = tableCells(lines);
    const readable = joinedLines(lines, lineEnd);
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
