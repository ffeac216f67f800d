import { matches } from "@shared/matching/matches";
import { type Part, partOf } from "@shared/matching/parts";
import type { PageEditor } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];

/** The cursor, or what is selected from one place to another, in the text as it was then. */
export interface KeptCursor {
  page: PageNode;
  from: number;
  to: number;
}

interface Line extends Part {
  start: number;
}

/** Also those within a block, as of code. Who only tidies a line may change its capitals and the kind of its block. */
function linesOf(page: PageNode): Line[] {
  const lines: Line[] = [];
  page.descendants((node, at) => {
    if (!node.isTextblock) return;
    let start = at + 1;
    // A mention takes one place, as a letter does.
    const text = node.textBetween(0, node.content.size, "", ({ type }) =>
      type.name === "hardBreak" ? "\n" : "\uFFFC",
    );
    for (const written of text.split("\n")) {
      const line = written.toLowerCase();
      lines.push({ ...partOf(line), text: line, start });
      start += written.length + 1;
    }
  });
  return lines;
}

/** Where a place in a line is in what has become of it. */
function offsetIn(now: string, old: string, offset: number): number {
  const start = now.indexOf(old);
  if (start >= 0) return start + offset;
  const shorter = Math.min(old.length, now.length);
  let [head, tail] = [0, 0];
  while (head < shorter && old[head] === now[head]) head++;
  while (tail < shorter - head && old.at(-1 - tail) === now.at(-1 - tail)) tail++;
  return offset <= head ? offset : now.length - Math.min(old.length - offset, tail);
}

/** Whether a line has all that another one says. */
const holds = (line: Line, { text, words }: Line) =>
  line.text.includes(text) && Array.from(words).every((word) => line.words.has(word));

/** Finds where a place in the old lines is now. */
function createFinder(old: Line[], next: Line[]) {
  const found = matches(old, next);

  function lineNow(was: Line, offset: number): Line | undefined {
    const now = next.find((line) => found.get(line) === was);
    // Nothing becomes of an empty line: what stands there is new.
    if (!was.text) return now?.text ? undefined : now;
    if (now?.text.includes(was.text)) return now;
    // Of two lines that are one now, only one was found, and a short one with much around it may look like another.
    const whole = next.find((line) => found.get(line)?.text !== line.text && holds(line, was));
    if (whole || !now) return whole;
    // Of a line that is in two now, the half with the cursor is meant.
    const half = next.find((line) => {
      if (found.has(line) || !line.text || now.text.includes(line.text)) return false;
      const start = was.text.indexOf(line.text);
      return start >= 0 && start <= offset && offset <= start + line.text.length;
    });
    return half ?? now;
  }

  return (place: number): number | undefined => {
    const was = old.findLast(({ start }) => start <= place) ?? old[0];
    if (!was) return undefined;
    const offset = Math.min(Math.max(place - was.start, 0), was.text.length);
    const now = lineNow(was, offset);
    return now && now.start + offsetIn(now.text, was.text, offset);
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
