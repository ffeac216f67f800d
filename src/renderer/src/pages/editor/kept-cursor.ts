import { commonPlaces } from "@shared/util/common-places";
import type { PageEditor } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];

/** The cursor, or what is selected, in the text as it was then. */
export interface KeptCursor {
  page: PageNode;
  from: number;
  to: number;
}

interface Line {
  start: number;
  text: string;
}

/** Also those within a block, as of code. */
function linesOf(page: PageNode): Line[] {
  const lines: Line[] = [];
  page.descendants((node, at) => {
    if (!node.isTextblock) return;
    let start = at + 1;
    // A mention takes one place, as a letter does.
    const text = node.textBetween(0, node.content.size, "", ({ type }) =>
      type.name === "hardBreak" ? "\n" : "\uFFFC",
    );
    for (const line of text.split("\n")) {
      lines.push({ start, text: line });
      start += line.length + 1;
    }
  });
  return lines;
}

/** How many letters two lines have in common at their start, and at their end. */
function commonEnds(one: string, other: string) {
  const shorter = Math.min(one.length, other.length);
  let [head, tail] = [0, 0];
  while (head < shorter && one[head] === other[head]) head++;
  while (tail < shorter - head && one.at(-1 - tail) === other.at(-1 - tail)) tail++;
  return { head, tail };
}

const numberBefore = (text: string, place: number) => /[\d.,]*\d$/.exec(text.slice(0, place))?.[0];

/**
 * Finds where a place in the old lines is now: in the same line, wherever that stands, or in one that is mostly the same. But
 * never behind another number, to which the next digit would be added.
 */
function createFinder(old: Line[], next: Line[]) {
  const textsOf = (lines: Line[]) => lines.map(({ text }) => text);
  const same = new Map(
    commonPlaces(textsOf(old), textsOf(next)).map(([before, now]) => [old[before], next[now]]),
  );
  const known = new Set(same.values());
  const others = next.filter((line) => !known.has(line));

  return (place: number): number | undefined => {
    const line = old.findLast(({ start }) => start <= place) ?? old[0];
    if (!line) return undefined;
    const { start, text } = line;
    const offset = Math.min(Math.max(place - start, 0), text.length);
    const now = same.get(line);
    if (now) return now.start + offset;
    let most = 0;
    let found: number | undefined;
    for (const other of others) {
      const { head, tail } = commonEnds(text, other.text);
      const fromEnd = Math.min(text.length - offset, tail);
      const moved = offset <= head ? offset : other.text.length - fromEnd;
      const isAlike = head + tail > Math.min(text.length, other.text.length) / 2;
      const isOtherNumber = numberBefore(text, offset) !== numberBefore(other.text, moved);
      if (!isAlike || isOtherNumber || head + tail <= most) continue;
      most = head + tail;
      found = other.start + moved;
    }
    return found;
  };
}

export function cursorOf(editor: PageEditor): KeptCursor {
  const { doc, selection } = editor.prosemirrorState;
  return { page: doc, from: selection.from, to: selection.to };
}

export const isSameCursor = (one: KeptCursor, other: KeptCursor): boolean =>
  one.page === other.page && one.from === other.from && one.to === other.to;

/** In an empty line below all others. */
function writeBelow(editor: PageEditor): void {
  editor.transact((transaction) => {
    const last = editor.document.at(-1);
    if (!last) return;
    const isEmpty = last.type === "paragraph" && last.content.length === 0;
    const [line = last] = isEmpty ? [] : editor.insertBlocks([{ type: "paragraph" }], last, "after");
    editor.setTextCursorPosition(line);
    transaction.setMeta("addToHistory", false);
  });
}

/**
 * Puts it back into a text that may be a newer one by now. Answers whether its line is still there. If not, the next words get
 * a line of their own, and don't run into others.
 */
export function restoreCursor(editor: PageEditor, { page, from, to }: KeptCursor): boolean {
  const { doc } = editor.prosemirrorState;
  const find = createFinder(linesOf(page), linesOf(doc));
  const end = find(to);
  if (end === undefined) {
    writeBelow(editor);
    return false;
  }
  const start = find(from) ?? end;
  const isSame = start < end && doc.textBetween(start, end, "\n") === page.textBetween(from, to, "\n");
  return editor._tiptapEditor.commands.setTextSelection({ from: isSame ? start : end, to: end });
}
