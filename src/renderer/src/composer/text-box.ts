import { runInsertCommand } from "@renderer/util/insert-command";
import type { RefObject } from "react";

// The composer's text lives in the text box alone, so typing redraws nothing.

export type TextBoxRef = RefObject<HTMLTextAreaElement | null>;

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
