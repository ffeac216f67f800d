import { commonPlaces } from "@shared/util/common-places";
import type { PageEditor } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];

/** The cursor, or what is selected from one place to another, in the text as it was then. */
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

/** Finds where a place in the old lines is now: in the same words, or in what stands between the same other lines. */
function createFinder(old: Line[], next: Line[]) {
  const textsOf = (lines: Line[]) => lines.map(({ text }) => text);
  const common = commonPlaces(textsOf(old), textsOf(next));
  const known = new Set(common.map(([, now]) => next[now]));

  function lineNow(at: number, text: string, offset: number): Line | undefined {
    const same = common.find(([before]) => before === at);
    if (same) return next[same[1]];
    // Nothing becomes of an empty line: what stands there is new.
    if (text === "") return undefined;
    const moved = next.find((line) => line.text === text && !known.has(line));
    if (moved) return moved;
    const [, above] = common.findLast(([before]) => before < at) ?? [0, -1];
    const [, below] = common.find(([before]) => before > at) ?? [0, next.length];
    function worthOf({ text: now }: Line): number {
      const { head, tail } = commonEnds(text, now);
      // Of a line that is in two now, the half with the cursor is meant.
      const kept = offset <= head ? head : text.length - offset <= tail ? tail : 0;
      return now && kept === now.length ? text.length : head + tail;
    }
    return next.slice(above + 1, below).sort((one, other) => worthOf(other) - worthOf(one))[0];
  }

  return (place: number): number | undefined => {
    const at = Math.max(
      old.findLastIndex(({ start }) => start <= place),
      0,
    );
    const { start, text } = old[at] ?? { start: 0, text: "" };
    const offset = Math.min(Math.max(place - start, 0), text.length);
    const now = lineNow(at, text, offset);
    if (!now) return undefined;
    const { head, tail } = commonEnds(text, now.text);
    return now.start + (offset <= head ? offset : now.text.length - Math.min(text.length - offset, tail));
  };
}

export function cursorOf(editor: PageEditor): KeptCursor {
  const { doc, selection } = editor.prosemirrorState;
  return { page: doc, from: selection.anchor, to: selection.head };
}

export const isSameCursor = (one: KeptCursor, other: KeptCursor): boolean =>
  one.page === other.page && one.from === other.from && one.to === other.to;

/** The words for a line that is gone get one of their own, which goes again if nothing is written there. */
function writeBelow(editor: PageEditor): void {
  const silently = (change: () => void) =>
    editor.transact((transaction) => {
      change();
      transaction.setMeta("addToHistory", false);
    });
  const last = editor.document.at(-1);
  if (!last) return;
  const isEmpty = (block: typeof last) => block.type === "paragraph" && block.content.length === 0;
  if (isEmpty(last)) return void editor.setTextCursorPosition(last);
  silently(() => {
    const [line = last] = editor.insertBlocks([{ type: "paragraph" }], last, "after");
    editor.setTextCursorPosition(line);
  });
  const { id } = editor.getTextCursorPosition().block;
  function tidyUp(): void {
    // Not while something is selected, as by "Select all" or to be dragged.
    if (!editor.prosemirrorState.selection.empty || editor.getTextCursorPosition().block.id === id) return;
    unsubscribe();
    const line = editor.getBlock(id);
    if (line && isEmpty(line)) silently(() => editor.removeBlocks([id]));
  }
  // Once the command that has moved the cursor is done.
  const unsubscribe = editor.onSelectionChange(() => queueMicrotask(tidyUp));
}

/** Puts it back into a text that may be a newer one by now. Answers whether its line is still there. */
export function restoreCursor(editor: PageEditor, { page, from, to }: KeptCursor): boolean {
  const { doc } = editor.prosemirrorState;
  const find = createFinder(linesOf(page), linesOf(doc));
  const end = find(to);
  if (end === undefined) {
    writeBelow(editor);
    return false;
  }
  const start = find(from) ?? end;
  const selected = (text: PageNode, ...places: [number, number]) =>
    text.textBetween(Math.min(...places), Math.max(...places), "\n");
  const isSame = selected(doc, start, end) === selected(page, from, to);
  return editor._tiptapEditor.commands.setTextSelection({ from: isSame ? start : end, to: end });
}
