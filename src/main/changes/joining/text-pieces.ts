import { MONTH } from "@shared/util/day-number";
import { BELOW_HEADINGS, type Piece } from "./merged-pieces";

/** A paragraph, an item, a row, or code with its fences: what has no sense when it is torn. */
export interface TextPiece extends Piece {
  depth: number;
  /** In how many items it stands. Its lines are without the blanks below their signs. */
  level: number;
  isItem: boolean;
  /** What parts its lines, where each has a sense of its own. */
  lineEnd?: string;
  /** The item whose number comes before its own. */
  previous?: TextPiece;
  /** The head of the table that it belongs to. */
  head?: string;
  above?: TextPiece;
  /** The line ends between the two. */
  gap: string;
}

const FENCE = /^\s*(?:(?:[-+*]|\d{1,9}[.)])\s+)*(`{3,}(?=[^`]*$)|~{3,})/;
/** With its sign, its number and its words. */
const ITEM = /^(\s*(?:[-+*]|(\d{1,9})[.)])(?:[ \t]+|$))(.*)/;
const HEADING = /^ {0,3}(#{1,6})(?:\s|$)/;
const RULE = /^\s*([-_*])(?:\s*\1){2,}\s*$/;
const CODE = /^(?: {4}|\t)/;
/** Between two lines that are only wrapped. */
const WRAPPED = /(?<!\\)\n/;
/** Of a heading. */
const UNDERLINE = /^\s*(?:=+|-+)\s*$/;
const UNDERLINED = /\n {0,3}([=-])\1*\s*$/;
/** A line that stands for a heading: bold, or with a colon. */
const TITLE = /^(?:\*\*[^*\n]+\*\*|[^\n]{1,60}:)$/;
const LIST_TITLE = /^[\p{L}\p{N}][^\n]{0,60}(?<![.!?])$/u;
const TABLE_RULE = /^(?=.*-)(?=.*\|)[\s|:-]+$/;

/** The editor writes signs, blanks, tables and a paragraph's lines in ways of its own. Sefa may leave out a mention's address. */
const keyOf = (text: string) =>
  text
    .replace(/ ?\(oru-content:[^\s)]*\)/g, "")
    .replace(/\\(?=[!-/:-@[-`{-~\n])/g, "")
    .replace(/\s+/g, " ")
    .replace(/^[-+](?!-)/, "*")
    .replace(/ ?\| ?/g, "|")
    .replace(/^\||\|$/g, "")
    .replace(/:?-{2,}:?/g, "-")
    .replace(/^ ?(?:`{3,}|~{3,})(?:text\b)?/, "```")
    .replaceAll("_", "*")
    .trim();

const widthOf = (start: string) =>
  Array.from(start).reduce((width, sign) => width + (sign === "\t" ? 4 - (width % 4) : 1), 0);

function withoutIndent(line: string, width: number): string {
  let start = 0;
  while (widthOf(line.slice(0, start)) < width && /[ \t]/.test(line.charAt(start))) start++;
  return line.slice(start);
}

export function piecesOf(text: string): TextPiece[] {
  const pieces: TextPiece[] = [];
  const lines = text.split(/\r?\n/);
  /** Where the words of the items begin that a line may belong to. */
  let items: number[] = [];
  const ownPart = (line: string, level: number) => withoutIndent(line, items[level - 1] ?? 0);
  let [fence, gap] = ["", ""];
  let head: string | undefined;
  /** Whether the next line may go on with the last piece. */
  let isOpen = false;
  for (let n = 0; n < lines.length; n++) {
    const [line = "", next = ""] = lines.slice(n, n + 2);
    const above = pieces.at(-1);
    if (above && fence) {
      above.text += `\n${ownPart(line, above.level)}`;
      const end = line.trim();
      if (end.length >= fence.length && !end.replaceAll(fence.charAt(0), "")) fence = "";
      continue;
    }
    if (!line.trim()) {
      gap += "\n";
      [head, isOpen] = [undefined, false];
      continue;
    }
    const indent = widthOf(line.slice(0, line.search(/\S/)));
    const level = items.filter((start) => start <= indent).length;
    const own = ownPart(line, level);
    const [, sign, number = "1"] = (!CODE.test(own) && !RULE.test(own) && ITEM.exec(line)) || [];
    // Within a paragraph, a number at the start of a line is mostly none of a list.
    const isOutside = !isOpen || (above && level < above.level + (above.isItem ? 1 : 0));
    const isItem = sign !== undefined && (isOutside || Number(number) === 1);
    const isHead = line.includes("|") && TABLE_RULE.test(next);
    fence = FENCE.exec(line)?.[1] ?? "";
    const isOther = isItem || fence !== "" || HEADING.test(line);
    if (above && isOpen && !isOther && !isHead) {
      above.text += `\n${ownPart(line, above.level)}`;
      isOpen = !UNDERLINE.test(line);
      continue;
    }
    if (isHead) {
      head = `${own}\n${ownPart(next, level)}`;
      n++;
    } else if (isOther) head = undefined;
    const isRow = head !== undefined && !isHead;
    const depth = isRow ? Number.POSITIVE_INFINITY : isItem || level > 0 ? level + 1 : 0;
    const piece = {
      text: isHead && head ? head : isItem ? own.trimStart() : own,
      key: "",
      depth,
      level,
      isItem,
      kind: head ? "row" : fence ? "code" : isItem ? "item" : "text",
      head,
      above,
      lineEnd: fence && "\n",
    };
    pieces.push({ ...piece, gap: `${gap}\n` });
    items = [...items.slice(0, level), ...(isItem ? [widthOf(sign)] : [])];
    isOpen = !head && !fence && !HEADING.test(line) && !RULE.test(line);
    gap = "";
  }
  return known(pieces);
}

/** How high a heading is, from 1 on. */
function headingOf({ text, level, isItem, head, lineEnd }: TextPiece): number {
  if (isItem || level > 0 || head || lineEnd) return 0;
  const sign = UNDERLINED.exec(text)?.[1];
  return HEADING.exec(text)?.[1]?.length ?? (sign === "=" ? 1 : sign ? 2 : 0);
}

function isTitle({ text, level, kind }: TextPiece, next?: TextPiece): boolean {
  return (
    kind === "text" && level === 0 && (TITLE.test(text) || (next?.isItem === true && LIST_TITLE.test(text)))
  );
}

function known(pieces: TextPiece[]): TextPiece[] {
  let numbered: TextPiece[] = [];
  for (const [place, piece] of pieces.entries()) {
    const number = numberOf(piece);
    const heading = headingOf(piece);
    piece.key = keyOf(number ? piece.text.replace(/\d+/, "1") : piece.text);
    piece.isThing = piece.isItem && !number && (pieces[place + 1]?.depth ?? 0) <= piece.depth;
    piece.isTitle = heading > 0 || isTitle(piece, pieces[place + 1]);
    piece.depth = heading || piece.depth + BELOW_HEADINGS + (piece.isTitle ? 0 : 1);
    if (!WRAPPED.test(piece.text)) piece.lineEnd = "\\\n";
    if (heading) {
      piece.kind = "heading";
      numbered = [];
    }
    if (!number) continue;
    const previous = numbered[piece.level];
    if (previous && numberOf(previous) + 1 === number) piece.previous = previous;
    numbered = [...numbered.slice(0, piece.level), piece];
  }
  return pieces;
}

/** Of an item in a numbered list. A day has none: "15. March". */
function numberOf({ text, isItem }: TextPiece): number {
  const [, , number, words = ""] = (isItem && ITEM.exec(text)) || [];
  return MONTH.test(words) ? 0 : Number(number ?? 0);
}

/** Each keeps its distance to the piece that it followed. Beside another one, an empty line parts them. */
function gapOf(piece: TextPiece, above: TextPiece | undefined): string {
  if (!above) return "";
  if (piece.head && piece.head !== piece.text) return "\n";
  if (piece.isItem && above.isItem) return piece.above?.isItem ? piece.gap : "\n";
  return above.key === piece.above?.key ? piece.gap : "\n\n";
}

/** The text of pieces that come from several. Its lists count on, and what stands in an item begins below its words. */
export function joinedPieces(pieces: TextPiece[]): string {
  let numbers: number[] = [];
  let items: number[] = [];
  let above: TextPiece | undefined;
  const written = new Set<string>();
  return pieces
    .map((piece) => {
      const { level, previous, head } = piece;
      const own = numberOf(piece);
      const isBelowItem = above?.level === level && numberOf(above) > 0;
      // An empty paragraph parts two lists.
      const isNext = previous
        ? isBelowItem || (above?.level ?? 0) > level || written.has(previous.key)
        : own === 1 && piece.gap.length < 3 && isBelowItem;
      if (piece.depth < BELOW_HEADINGS) {
        numbers = [];
        written.clear();
      }
      const number = isNext ? (numbers[level] ?? 0) + 1 : previous ? 1 : own;
      if (number) numbers = [...numbers.slice(0, level), number];
      written.add(piece.key);
      const text = number ? piece.text.replace(/\d+/, String(number)) : piece.text;
      // The other one may have taken out the table that a row was written for.
      const whole = head && head !== text && !above?.head ? `${head}\n${text}` : text;
      const indent = items[Math.min(level, items.length) - 1] ?? 0;
      const gap = gapOf(piece, above);
      const sign = piece.isItem ? [indent + widthOf(ITEM.exec(text)?.[1] ?? "")] : [];
      items = [...items.slice(0, level), ...sign];
      above = piece;
      return (gap && whole !== text ? "\n\n" : gap) + whole.replace(/^(?=.)/gm, " ".repeat(indent));
    })
    .join("");
}
