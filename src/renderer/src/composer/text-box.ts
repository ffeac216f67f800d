import type { RefObject } from "react";

// The composer's text lives in the text box alone, so typing redraws nothing.

export type TextBoxRef = RefObject<HTMLTextAreaElement | null>;

let inserting = false;

/** The input event at hand comes from `insertText`, not from the user. */
export const isOwnInput = () => inserting;

/** Replaces the whole text, with the caret at its end. */
export function showText(box: HTMLTextAreaElement, text: string): void {
  box.value = text;
  box.setSelectionRange(text.length, text.length);
  box.scrollTop = box.scrollHeight;
}

/** Replaces a stretch, by default the selection, as a step that Undo takes back. The caret goes after it. */
export function insertText(
  box: HTMLTextAreaElement,
  text: string,
  start = box.selectionStart,
  end = box.selectionEnd,
): void {
  box.focus();
  box.setSelectionRange(start, end);
  inserting = true;
  // Only the editing command keeps the undo history, and it works only in the focused field.
  const inserted = document.activeElement === box && document.execCommand("insertText", false, text);
  inserting = false;
  if (!inserted) box.setRangeText(text, start, end, "end");
}
