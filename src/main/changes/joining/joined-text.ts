import { partOf } from "../matching-parts";
import { mergedPieces } from "./merged-pieces";
import { mergedValue } from "./merged-value";
import { withSections } from "./sections";
import { joinedPieces, piecesOf, type TextPiece } from "./text-pieces";

/** With its sign, its tick and its words. */
const TASK = /^(\S+ )(\[[ xX]\])(.*)$/s;
/** One, or a table's first with the line below it. */
const ROWS = /^\|.*\|(?:\n\|.*\|)?$/;

/** The editor fills the cells of a column up to the same width, and the line below the first row with dashes. */
const cellsOf = (row: string) =>
  row
    .trim()
    .replace(/^\||(?<!\\)\|$/g, "")
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim().replace(/^(:?)-{3,}(:?)$/, "$1---$2"));

/** Each for itself, or nothing where both have changed the same one. */
function joinedFields(was: string[], own: string[], newer: string[]): string[] | undefined {
  let isTorn = false;
  const fields = was.map((field, place) =>
    mergedValue<string | undefined>(field, own[place], newer[place], () => {
      isTorn = true;
      return undefined;
    }),
  );
  if (isTorn) return undefined;
  const added = [newer, own].flatMap((all) => all.slice(was.length));
  return [...fields.filter((field) => field !== undefined), ...added];
}

/** Whether one has all words of the other. */
function isLonger(one = "", other = ""): boolean {
  const [words, others] = [one, other].map((text) => partOf(text.toLowerCase()).words);
  return Array.from(others ?? []).every((word) => words?.has(word));
}

/** A tick is for what the task said then, so it must not get to another one that has come for it. */
function joinedTask(was: string, own: string, newer: string): string | undefined {
  const [before, mine, theirs] = [was, own, newer].map((text) => TASK.exec(text)?.slice(1));
  if (!before || !mine || !theirs) return undefined;
  const isSame = [mine, theirs].every(([, , text]) => isLonger(text, before[2]) || isLonger(before[2], text));
  const fields = isSame && joinedFields(before.slice(1), mine.slice(1), theirs.slice(1));
  return fields ? [theirs[0], ...fields].join("") : undefined;
}

/** A row, or the first one with the line below it. */
function joinedRows(was: string, own: string, newer: string): string | undefined {
  const [before = [], mine = [], theirs = []] = [was, own, newer].map((text) =>
    text.split("\n").map(cellsOf),
  );
  const rows = theirs.map((cells, place) => joinedFields(before[place] ?? [], mine[place] ?? [], cells));
  return rows.includes(undefined) ? undefined : rows.map((cells) => `| ${cells?.join(" | ")} |`).join("\n");
}

/** An address or code. */
function joinedLines(was: string, own: string, newer: string, lineEnd: string): string | undefined {
  const linesOf = (text: string) => text.split(lineEnd).map((line) => ({ text: line, key: line }));
  let isTorn = false;
  const lines = mergedPieces(linesOf(was), linesOf(own), linesOf(newer), () => {
    isTorn = true;
    return [];
  });
  return isTorn ? undefined : lines.map(({ text }) => text).join(lineEnd);
}

function joinedPiece(was: TextPiece, own: TextPiece, newer: TextPiece): string | undefined {
  const texts = [was.text, own.text, newer.text] as const;
  if (texts.every((text) => ROWS.test(text))) return joinedRows(...texts);
  const isAlike = was.lineEnd === own.lineEnd && was.lineEnd === newer.lineEnd;
  return joinedTask(...texts) ?? (was.lineEnd && isAlike ? joinedLines(...texts, was.lineEnd) : undefined);
}

/** A page's text that two have changed. Of a piece that can't have the changes of both, both versions stand there. */
export function joinedText(old: string, own: string, newer: string): string {
  const texts = withSections(piecesOf(old), piecesOf(own), piecesOf(newer));
  const pieces = mergedPieces(...texts, (...versions) => {
    const text = joinedPiece(...versions);
    const [, drafted, other] = versions;
    // What follows a heading is mostly as the user has left it.
    if (text === undefined) return other.isTitle ? [drafted, other] : [other, drafted];
    return [{ ...other, text, head: other.head === other.text ? text : other.head }];
  });
  return joinedPieces(pieces) + (/(?<!\n)\n+$/.exec(newer)?.[0] ?? "");
}
