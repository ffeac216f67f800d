import { withDefinitions } from "./link-definitions";
import { isTooCostly, tableCells } from "./parse-cost";

/** Prose is cut at the first safe place after this many characters. */
const PIECE_CHARS = 1000;
/** While it is being written, a paragraph or a list is cut too once it is this long. */
const LONG_BLOCK_CHARS = 4000;
/** Many tables of few characters, each of which can be drawn, would together fill the memory. */
const MAX_CELLS_IN_ALL = 100_000;
/** Only a text made of next to nothing but empty code has more. */
const MAX_PIECES = 20_000;

const FENCE = /^( {0,3})(`{3,}(?=[^`]*$)|~{3,})(.*)$/;
const LIST_ITEM = /^(?:[-+*]|\d{1,9}[.)])(?:\s|$)/;
const LIST_ITEMS = new RegExp(LIST_ITEM, "gm");
const WORDS = /(?<= )(?! )/g;
const BLOCKS = /(?<=\n[ \t]*\n)(?=\S)/;
/** Whole lines if there are any, or else whole words. */
const PLAIN_PARTS = /.{1,4000}(?:\n|$)|.{1,4000} |.{1,4000}/gsu;
/**
 * Of a link or a footnote; what refers to it may stand anywhere in the text. It may open a quote or a list item,
 * and its label may have begun on an earlier line.
 */
const DEFINITION = /^(?:[-+*>\s\d.)]*\[)?(?:\\.|[^[\]\\])*\]:/;

/** "plain" is a part of what would take too long to parse, and is shown as it was written. */
export type MarkdownPiece =
  { kind: "prose" | "plain"; text: string } | { kind: "code"; text: string; language: string };

const isUnindented = (line: string) => /^\S/.test(line);

function closingLineOf(marker: string, lines: string[], opening: number): number {
  const closing = new RegExp(`^ {0,3}${marker}+[ \\t]*$`);
  let index = opening + 1;
  while (index < lines.length && !closing.test(lines[index] ?? "")) index++;
  return index;
}

function mayCutBefore(line: string, previous: string, size: number, live: boolean): boolean {
  // The halves of a list lie a little further apart than its items, which will do while it is being written.
  if (LIST_ITEM.test(line)) return live && size > LONG_BLOCK_CHARS;
  return size > PIECE_CHARS && isUnindented(line) && previous.trim() === "";
}

/** One line without any sign that Markdown gives a meaning to, links without brackets included. */
export function isPlainParagraph(text: string): boolean {
  return /^\p{L}/u.test(text) && !/[\n\0*_`~[<&\\@]|:\/\/|www\./i.test(text.trimEnd());
}

/** Before the first `place` after every so many characters. */
function breakBefore(place: RegExp, text: string): string[] {
  const parts: string[] = [];
  let start = 0;
  for (const { index } of text.matchAll(place)) {
    if (index - start < LONG_BLOCK_CHARS) continue;
    parts.push(text.slice(start, index));
    start = index;
  }
  return [...parts, text.slice(start)];
}

function proseParts(text: string, live: boolean): string[] {
  if (live)
    return text.length > LONG_BLOCK_CHARS && !/^[\s|]/m.test(text.trim()) ? breakBefore(WORDS, text) : [text];
  // Plain words or lists that run on for pages stay cut when finished: drawn as one, they would stall the page.
  if (!isTooCostly(text)) return [text];
  return breakBefore(isPlainParagraph(text) ? WORDS : LIST_ITEMS, text);
}

const plainPieces = (text: string) =>
  Array.from(text.matchAll(PLAIN_PARTS), ([part]): MarkdownPiece => ({ kind: "plain", text: part }));

/**
 * Cuts Markdown into pieces that read the same alone as together. Text added at the end changes only the last
 * piece, so a growing answer is never parsed again as a whole, and fenced code skips the parser altogether.
 * `live` allows cuts that are not quite faithful, for text that will be drawn anew once it is complete.
 */
export function splitMarkdown(content: string, live = false): MarkdownPiece[] {
  const lines = content.split(/\r\n?|\n/);
  const whole = lines.join("\n");
  const isCostly = !live && isTooCostly(whole);
  const complete = isCostly ? withDefinitions(lines) : (piece: string) => piece;
  const pieces: MarkdownPiece[] = [];
  let start = 0;
  let size = 0;
  let cells = 0;

  /** Only the costly block of a part is left plain, not the words beside it. */
  function addProse(text: string) {
    const ownCells = tableCells(text);
    if (!isTooCostly(text) && (ownCells === 0 || cells + ownCells <= MAX_CELLS_IN_ALL)) {
      cells += ownCells;
      pieces.push({ kind: "prose", text: complete(text) });
      return;
    }
    const blocks = text.split(BLOCKS);
    if (blocks.length > 1) blocks.forEach(addProse);
    else pieces.push(...plainPieces(text));
  }

  function endProse(end: number) {
    const text = lines.slice(start, end).join("\n");
    if (text.trim()) proseParts(text, live).forEach(addProse);
    start = end;
    size = 0;
  }

  for (let index = 0; index < lines.length; index++) {
    const line = lines[index] ?? "";
    const [, indent, marker, info = ""] = FENCE.exec(line) ?? [];
    if (!marker) {
      if (!live && !isCostly && DEFINITION.test(line)) return [{ kind: "prose", text: whole }];
      if (mayCutBefore(line, lines[index - 1] ?? "", size, live)) endProse(index);
      size += line.length;
      continue;
    }

    const closing = closingLineOf(marker, lines, index);
    const body = lines.slice(index + 1, closing);
    if (!indent) {
      endProse(index);
      if (closing === lines.length && body.at(-1) === "") body.pop();
      const text = body.length > 0 ? `${body.join("\n")}\n` : "";
      pieces.push({ kind: "code", text, language: info.trim().split(/\s/, 1)[0] ?? "" });
      start = closing + 1;
    } else if (lines.slice(index + 1, closing + 1).some(isUnindented)) {
      // Whether this fence belongs to a list, and so where it ends, only the parser can tell.
      if (!live && !isCostly) return [{ kind: "prose", text: whole }];
      if (live) break;
    }
    index = closing;
  }
  endProse(lines.length);
  return pieces.length > MAX_PIECES ? plainPieces(content) : pieces;
}
