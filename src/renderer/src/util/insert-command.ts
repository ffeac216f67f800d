/** Typing lays the field out once per line: 2,000 lines take seconds. */
const MAX_TYPED_LINES = 50;
/** Pasting takes half a second for as many. */
const MAX_PASTED_LINES = 5000;

/** Only an editing command keeps the undo history, and it works only in the focused field. False when it did nothing. */
export function runInsertCommand(text: string): boolean {
  const lines = text.split("\n").length;
  if (lines <= MAX_TYPED_LINES) return document.execCommand("insertText", false, text);
  if (lines > MAX_PASTED_LINES) return false;
  // The browser drops a line break at either end.
  const escaped = text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replace(/\n$/, "\n\n");
  return document.execCommand("insertHTML", false, `<pre>\n${escaped}</pre>`);
}
