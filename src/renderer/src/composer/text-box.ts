import type { RefObject } from "react";

// The composer's text lives in the text box alone, so typing redraws nothing.

export type TextBoxRef = RefObject<HTMLTextAreaElement | null>;

/** Typing lays the field out once per line: 2,000 lines take seconds. */
const MAX_TYPED_LINES = 50;
/** Pasting takes half a second for as many. */
const MAX_PASTED_LINES = 5000;

let inserting = false;

/** The input event at hand comes from `insertText`, not from the user. */
export const isOwnInput = () => inserting;

/** Replaces the whole text, with the caret at its end or so many letters before it. */
export function showText(box: HTMLTextAreaElement, text: string, caretFromEnd = 0): void {
  box.value = text;
  const caret = Math.max(0, text.length - caretFromEnd);
  box.setSelectionRange(caret, caret);
  if (caretFromEnd === 0) box.scrollTop = box.scrollHeight;
}

export const caretFromEnd = ({ value, selectionEnd }: HTMLTextAreaElement) => value.length - selectionEnd;

/** Only an editing command keeps the undo history, and it works only in the focused field. */
function runInsertCommand(text: string): boolean {
  const lines = text.split("\n").length;
  if (lines <= MAX_TYPED_LINES) return document.execCommand("insertText", false, text);
  if (lines > MAX_PASTED_LINES) return false;
  // The browser drops a line break at either end.
  const escaped = text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replace(/\n$/, "\n\n");
  return document.execCommand("insertHTML", false, `<pre>\n${escaped}</pre>`);
}

/** Replaces a stretch, by default the selection. The caret goes after it, and Undo takes all but huge texts back. */
export function insertText(
  box: HTMLTextAreaElement,
  text: string,
  start = box.selectionStart,
  end = box.selectionEnd,
): void {
  box.focus();
  box.setSelectionRange(start, end);
  inserting = true;
  const inserted = document.activeElement === box && runInsertCommand(text);
  inserting = false;
  if (inserted) return;
  box.setRangeText(text, start, end, "end");
  if (box.selectionEnd === box.value.length) box.scrollTop = box.scrollHeight;
}
