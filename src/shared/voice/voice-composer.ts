interface InterimPlacement {
  value: string;
  interimLength: number;
  caret: number;
}

/** Puts the transcript so far at the anchor, in place of the one that stood there before. */
export function applyInterim(
  value: string,
  anchor: number,
  previousLength: number,
  text: string,
): InterimPlacement {
  return {
    value: value.slice(0, anchor) + text + value.slice(anchor + previousLength),
    interimLength: text.length,
    caret: anchor + text.length,
  };
}

export function joinTranscript(...parts: string[]): string {
  return parts
    .map((part) => part.trim())
    .filter(Boolean)
    .join(" ");
}

/** Chinese has no spaces; there, and after a bracket or a quote, nothing is added. */
const WORD_END = /[\p{Cased}\d.,;:!?]$/u;
const WORD_START = /^[\p{Cased}\d]/u;

/** The transcript, with a space on each side where it would run into a word. */
export function setApart(before: string, transcript: string, after: string): string {
  const gap = (left: string, right: string) =>
    WORD_END.test(left.slice(-2)) && WORD_START.test(right) ? " " : "";
  return gap(before, transcript) + transcript + gap(transcript, after);
}

/** Where the dictated text stands in the composer's. */
interface DictatedSpan {
  anchor: number;
  length: number;
}

/**
 * The span after one edit of the text, so that the next transcript replaces none of the user's own words.
 * An edit ends at the caret, which settles where among equal letters it was made.
 */
export function followEdit(span: DictatedSpan, before: string, after: string, caret: number): DictatedSpan {
  if (before === after) return span;
  const shorter = Math.min(before.length, after.length);
  const longestTail = Math.min(shorter, after.length - caret);
  let tail = 0;
  while (tail < longestTail && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  let editStart = 0;
  while (editStart < shorter - tail && before[editStart] === after[editStart]) editStart++;

  const editEnd = before.length - tail;
  const growth = after.length - before.length;
  const spanEnd = span.anchor + span.length;
  if (editEnd <= span.anchor) return { ...span, anchor: span.anchor + growth };
  if (editStart >= spanEnd) return span;
  const anchor = editStart < span.anchor ? editEnd + growth : span.anchor;
  const end = editEnd > spanEnd ? Math.max(anchor, editStart) : spanEnd + growth;
  return { anchor, length: end - anchor };
}
